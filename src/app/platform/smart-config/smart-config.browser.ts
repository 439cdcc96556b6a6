import { inject, Service } from '@angular/core';
import { SimulatorLink } from '../simulator-link';
import { BroadcastNetwork, SmartConfig } from './smart-config';

@Service()
export class BrowserSmartConfig implements SmartConfig {
  private readonly surroundings = inject(SimulatorLink);

  readonly isAvailable = true;

  start = (network: BroadcastNetwork, devices: number) =>
    this.surroundings.request<string[]>('smart-config', { ...network, devices });

  stop = async () => this.surroundings.report('smart-config', { stopped: true });
}
