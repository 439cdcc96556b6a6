/*
 * Passes smart config to the simulator: `start` sends a request and settles with the reply to it,
 * while `stop` only reports and resolves without an answer.
 */
import { inject, Service } from '@angular/core';
import { SimulatorLink } from '../simulator-link';
import { BroadcastNetwork, SmartConfig } from './smart-config';

@Service()
export class BrowserSmartConfig implements SmartConfig {
  private readonly simulator = inject(SimulatorLink);

  readonly isAvailable = true;

  start = (network: BroadcastNetwork, devices: number) =>
    this.simulator.request<string[]>('smart-config', { ...network, devices });

  stop = async () => this.simulator.report('smart-config', { stopped: true });
}
