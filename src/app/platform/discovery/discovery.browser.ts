import { inject, Service } from '@angular/core';
import { Surroundings } from '../simulator-link';
import { Discovery, FoundService } from './discovery';

interface Announced {
  name?: string;
  hostname: string;
  address: string;
}

@Service()
export class BrowserDiscovery implements Discovery {
  private readonly surroundings = inject(Surroundings);
  private handler: (found: FoundService) => void = () => undefined;

  constructor() {
    this.surroundings.on<Announced[]>('services', (services) => this.tell(services));
  }

  watch = async (_type: string, _domain: string, handler: (found: FoundService) => void) => {
    this.handler = handler;
    this.tell(this.surroundings.get<Announced[]>('services') ?? []);
  };

  close = async () => void (this.handler = () => undefined);

  private tell(services: Announced[]) {
    for (const { address, ...service } of services)
      this.handler({ action: 'resolved', service: { ...service, ipv4Addresses: [address] } });
  }
}
