export type PhoneKind = 'android' | 'ios' | 'browser';

/** What kind of phone this is. */
export abstract class Phone {
  abstract readonly kind: PhoneKind;
}
