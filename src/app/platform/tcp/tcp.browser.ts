import { inject, Service } from '@angular/core';
import { Surroundings } from '../simulator-link';
import { Tcp } from './tcp';

@Service()
export class BrowserTcp implements Tcp {
  private readonly surroundings = inject(Surroundings);

  accepts = (host: string, port: number) =>
    this.surroundings.ask<boolean>('tcp', { host, port: Number(port) });
}
