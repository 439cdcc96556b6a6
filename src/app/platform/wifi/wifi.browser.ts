import { inject, Service } from '@angular/core';
import { Surroundings } from '../simulator-link';
import { Wifi, WifiNetwork } from './wifi';

@Service()
export class BrowserWifi implements Wifi {
  private readonly surroundings = inject(Surroundings);

  current() {
    const network = this.surroundings.get<WifiNetwork | null>('wifi');
    return network ? Promise.resolve(network) : Promise.reject(new Error('WIFI_NOT_ENABLED'));
  }

  openSettings() {
    this.surroundings.did('openWifiSettings');
    return Promise.resolve();
  }
}
