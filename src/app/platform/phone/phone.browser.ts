import { inject, Service } from '@angular/core';
import { Surroundings } from '../simulator-link';
import { Phone, PhoneKind } from './phone';

@Service()
export class BrowserPhone implements Phone {
  private readonly surroundings = inject(Surroundings);

  get kind() {
    return this.surroundings.get<PhoneKind>('platform') ?? 'browser';
  }
}
