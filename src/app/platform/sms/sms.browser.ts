import { inject, Service } from '@angular/core';
import { Surroundings } from '../simulator-link';
import { Sms, SmsPermission } from './sms';

@Service()
export class BrowserSms implements Sms {
  private readonly surroundings = inject(Surroundings);

  compose(number: string, text: string) {
    this.surroundings.did('sms', { number, text });
    return Promise.resolve();
  }

  isGranted(permission: SmsPermission) {
    const permissions = this.surroundings.get<Record<string, boolean>>('permissions');
    return Promise.resolve(permissions?.[permission] !== false);
  }

  askFor = () => Promise.resolve();
}
