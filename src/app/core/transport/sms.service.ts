import { inject, Service } from '@angular/core';
import { Sms, SmsPermission } from '../../platform/sms/sms';

/** Text messages to devices with a telephone connection; the user sends them from the phone's own application. */
@Service()
export class SmsService {
  private readonly sms = inject(Sms);

  sendSms(number: string, text: string): Promise<unknown> {
    return this.sms.compose(number, text);
  }

  /** Resolves when the phone allows all that sending needs; asks once for what is missing. */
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
