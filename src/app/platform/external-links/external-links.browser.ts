/*
 * Reports links to the simulator instead of opening them, so the page stays where it is.
 */
import { inject, Service } from '@angular/core';
import { SimulatorLink } from '../simulator-link';
import { ExternalLinks } from './external-links';

@Service()
export class BrowserExternalLinks implements ExternalLinks {
  private readonly simulator = inject(SimulatorLink);

  open(link: string) {
    this.simulator.report('link', { link });
  }
}
