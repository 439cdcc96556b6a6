/*
 * Lets the simulator answer whether a port accepts a connection.
 */
import { inject, Service } from '@angular/core';
import { SimulatorLink } from '../simulator-link';
import { Tcp } from './tcp';

@Service()
export class BrowserTcp implements Tcp {
  private readonly simulator = inject(SimulatorLink);

  /**
   * `Number` also converts a port that arrives as text at runtime.
   */
  canConnect = (host: string, port: number) =>
    this.simulator.request<boolean>('tcp', { host, port: Number(port) });
}
