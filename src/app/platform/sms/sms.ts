export type SmsPermission = 'SEND_SMS' | 'READ_PHONE_STATE';

/** Text messages, written by the application and sent by the user. */
export abstract class Sms {
  /** Opens the phone's own messaging application with both filled in. */
  abstract compose(number: string, text: string): Promise<unknown>;
  abstract hasPermission(permission: SmsPermission): Promise<boolean>;
  /** Asks the user; rejects when refused. */
  abstract requestPermission(permission: SmsPermission): Promise<void>;
}
