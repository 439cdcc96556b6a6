export type SmsPermission = 'SEND_SMS' | 'READ_PHONE_STATE';

/** Text messages that the user sends. */
export abstract class Sms {
  /** Opens the messaging application with number and text filled in. */
  abstract compose(number: string, text: string): Promise<unknown>;
  abstract hasPermission(permission: SmsPermission): Promise<boolean>;
  /** Asks the user. Rejects if they refuse. */
  abstract requestPermission(permission: SmsPermission): Promise<void>;
}
