/*
 * Passes the simulator's "network" events to the handler, each carrying whether the phone is
 * connected.
 */
import { inject, Service } from '@angular/core';
import { SimulatorLink } from '../simulator-link';
import { Network } from './network';

@Service()
export class BrowserNetwork implements Network {
  private readonly simulator = inject(SimulatorLink);

  onChange = (handler: (connected: boolean) => void) => this.simulator.on('network', handler);
}
