export type PhoneKind = 'android' | 'ios' | 'browser';

/** The platform that the application runs on. */
export abstract class Phone {
  abstract readonly kind: PhoneKind;
}
