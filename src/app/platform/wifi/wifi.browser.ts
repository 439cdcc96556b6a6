/*
 * Reads the current Wi-Fi network from the simulator's state and reports requests to open the
 * settings.
 */
import { inject, Service } from '@angular/core';
import { SimulatorLink } from '../simulator-link';
import { Wifi, WifiNetwork } from './wifi';

@Service()
export class BrowserWifi implements Wifi {
  private readonly simulator = inject(SimulatorLink);

  getCurrentNetwork() {
    const network = this.simulator.get<WifiNetwork | null>('wifi');
    // A network of null and a state that has not arrived yet both reject, with the error that
    // `Wifi` names for no connection.
    return network ? Promise.resolve(network) : Promise.reject(new Error('WIFI_NOT_ENABLED'));
  }

  openSettings() {
    this.simulator.report('openWifiSettings');
    return Promise.resolve();
  }
}
