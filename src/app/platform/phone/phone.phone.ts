/*
 * Reads the platform once, when the service is created.
 */
import { Service } from '@angular/core';
import { Capacitor } from '@capacitor/core';
import { Phone, PhoneKind } from './phone';

@Service()
export class NativePhone implements Phone {
  readonly kind = Capacitor.getPlatform() as PhoneKind;
}
