import { inject, Service } from '@angular/core';
import { Surroundings } from '../simulator-link';
import { BroadcastNetwork, SmartConfig } from './smart-config';

@Service()
export class BrowserSmartConfig implements SmartConfig {
  private readonly surroundings = inject(Surroundings);

  readonly present = true;

  start = (network: BroadcastNetwork, devices: number) =>
    this.surroundings.ask<string[]>('smart-config', { ...network, devices });

  stop = async () => this.surroundings.did('smart-config', { stopped: true });
}
