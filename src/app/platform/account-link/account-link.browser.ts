import { inject, Service } from '@angular/core';
import { Surroundings } from '../surroundings';
import { AccountLink } from './account-link';

@Service()
export class BrowserAccountLink implements AccountLink {
  private readonly surroundings = inject(Surroundings);

  isRequested = () => Promise.resolve(this.surroundings.get('accountLink') === true);
}
