/*
 * Reports composed text messages to the simulator instead of opening a messaging application, and
 * reads permissions from the simulated phone's state.
 */
import { inject, Service } from '@angular/core';
import { SimulatorLink } from '../simulator-link';
import { Sms, SmsPermission } from './sms';

@Service()
export class BrowserSms implements Sms {
  private readonly simulator = inject(SimulatorLink);

  compose(number: string, text: string) {
    this.simulator.report('sms', { number, text });
    return Promise.resolve();
  }

  hasPermission(permission: SmsPermission) {
    const permissions = this.simulator.get<Record<string, boolean>>('permissions');
    // `{ SEND_SMS: false }` gives false for that permission; without the entry, or before any
    // state has arrived, the result is true.
    return Promise.resolve(permissions?.[permission] !== false);
  }

  requestPermission = () => Promise.resolve();
}
