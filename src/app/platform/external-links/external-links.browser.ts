import { inject, Service } from '@angular/core';
import { Surroundings } from '../simulator-link';
import { OutsideLinks } from './external-links';

@Service()
export class BrowserOutsideLinks implements OutsideLinks {
  private readonly surroundings = inject(Surroundings);

  open(link: string) {
    this.surroundings.did('link', { link });
  }
}
