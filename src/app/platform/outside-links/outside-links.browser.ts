/*
 * Reports the link to the surroundings instead of opening it, so the page stays as it is.
 */
import { inject, Service } from '@angular/core';
import { Surroundings } from '../surroundings';
import { OutsideLinks } from './outside-links';

@Service()
export class BrowserOutsideLinks implements OutsideLinks {
  private readonly surroundings = inject(Surroundings);

  open(link: string) {
    this.surroundings.did('link', { link });
  }
}
