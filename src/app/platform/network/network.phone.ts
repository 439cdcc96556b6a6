import { Service } from '@angular/core';
import { Network as Plugin } from '@capacitor/network';
import { releaseOf } from '../listener-remover';
import { Network } from './network';

@Service()
export class PhoneNetwork implements Network {
  onChange = (handler: (connected: boolean) => void) =>
    releaseOf(Plugin.addListener('networkStatusChange', ({ connected }) => handler(connected)));
}
