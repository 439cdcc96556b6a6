/*
 * Reports the simulator's announced services to one handler, first the current list and then every
 * changed one. The handler does nothing before `watch` and after `close`, so lists that arrive
 * then are ignored.
 */
import { inject, Service } from '@angular/core';
import { SimulatorLink } from '../simulator-link';
import { Discovery, FoundService } from './discovery';

interface AnnouncedService {
  name?: string;
  hostname: string;
  address: string;
}

@Service()
export class BrowserDiscovery implements Discovery {
  private readonly simulator = inject(SimulatorLink);
  private handler: (found: FoundService) => void = () => undefined;

  constructor() {
    this.simulator.on<AnnouncedService[]>('services', (services) => this.report(services));
  }

  watch = async (_type: string, _domain: string, handler: (found: FoundService) => void) => {
    // Set before the current list is reported, which would otherwise go to the old handler. A
    // second `watch` replaces the first.
    this.handler = handler;
    this.report(this.simulator.get<AnnouncedService[]>('services') ?? []);
  };

  close = async () => void (this.handler = () => undefined);

  private report(services: AnnouncedService[]) {
    // Each list is reported in full, so a handler may see a service repeatedly. The single address
    // becomes a list: `address: 'a'` turns into `ipv4Addresses: ['a']`.
    for (const { address, ...service } of services)
      this.handler({ action: 'resolved', service: { ...service, ipv4Addresses: [address] } });
  }
}
