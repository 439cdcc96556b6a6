import { inject, Service } from '@angular/core';
import { Sms, SmsPermission } from '../../platform/sms/sms';

/**
 * Text messages to devices with a SIM card. The user sends them in the phone's messaging
 * application.
 */
@Service()
export class SmsService {
  private readonly sms = inject(Sms);

  sendSms(number: string, text: string): Promise<unknown> {
    return this.sms.compose(number, text);
  }

  /** Resolves if all permissions are granted. Requests missing ones once. */
  async checkPermissions(): Promise<void> {
    const needed: SmsPermission[] = ['SEND_SMS', 'READ_PHONE_STATE'];
    for (const permission of needed) {
      if (await this.hasPermission(permission)) continue;
      await this.sms.requestPermission(permission);
      if (!(await this.hasPermission(permission))) throw new Error(`${permission} is not granted`);
    }
  }

  private hasPermission = (permission: SmsPermission) =>
    this.sms.hasPermission(permission).catch(() => false);
}
