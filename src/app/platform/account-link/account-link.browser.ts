/*
 * In a browser, takes the calling application from the simulator, applies the same check of
 * package and certificate, and hands the result back there.
 */
import { inject, Service } from '@angular/core';
import { SimulatorLink } from '../simulator-link';
import { AccountLink, CallingApp, isGoogleAssistant } from './account-link';

@Service()
export class BrowserAccountLink implements AccountLink {
  private readonly simulator = inject(SimulatorLink);

  /**
   * Without a simulated caller the answer is false, as the check accepts null and undefined.
   */
  isRequested = async () => isGoogleAssistant(this.simulator.get<CallingApp>('accountLink'));
  respond = (value: unknown) => this.simulator.request<void>('handBack', { value });
}
