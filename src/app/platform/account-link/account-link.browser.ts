import { inject, Service } from '@angular/core';
import { SimulatorLink } from '../simulator-link';
import { AccountLink, CallingApp, isGoogleAssistant } from './account-link';

@Service()
export class BrowserAccountLink implements AccountLink {
  private readonly surroundings = inject(SimulatorLink);

  isRequested = async () => isGoogleAssistant(this.surroundings.get<CallingApp>('accountLink'));
  respond = (value: unknown) => this.surroundings.request<void>('handBack', { value });
}
