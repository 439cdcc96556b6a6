import { inject, Service } from '@angular/core';
import { SimulatorLink } from '../simulator-link';
import { Phone, PhoneKind } from './phone';

@Service()
export class BrowserPhone implements Phone {
  private readonly surroundings = inject(SimulatorLink);

  get kind() {
    return this.surroundings.get<PhoneKind>('platform') ?? 'browser';
  }
}
