/*
 * Asks the simulator for the platform on each read, and answers "browser" while it names none.
 */
import { inject, Service } from '@angular/core';
import { SimulatorLink } from '../simulator-link';
import { Phone, PhoneKind } from './phone';

@Service()
export class BrowserPhone implements Phone {
  private readonly simulator = inject(SimulatorLink);

  get kind() {
    return this.simulator.get<PhoneKind>('platform') ?? 'browser';
  }
}
