/*
 * Passes on only the plugin's connected flag. The returned remover can be called before the
 * listener's registration has finished.
 */
import { Service } from '@angular/core';
import { Network as Plugin } from '@capacitor/network';
import { listenerRemover } from '../listener-remover';
import { Network } from './network';

@Service()
export class PhoneNetwork implements Network {
  onChange = (handler: (connected: boolean) => void) =>
    listenerRemover(
      Plugin.addListener('networkStatusChange', ({ connected }) => handler(connected)),
    );
}
