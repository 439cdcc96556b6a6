import { inject, Service } from '@angular/core';
import { Surroundings } from '../simulator-link';
import { AccountLink, Caller, isAssistant } from './account-link';

@Service()
export class BrowserAccountLink implements AccountLink {
  private readonly surroundings = inject(Surroundings);

  isRequested = async () => isAssistant(this.surroundings.get<Caller>('accountLink'));
  handBack = (value: unknown) => this.surroundings.ask<void>('handBack', { value });
}
