import { Service } from '@angular/core';
import { Sms } from './sms';

@Service()
export class PhoneSms implements Sms {
  compose(number: string, text: string) {
    // "?&body" works on both Android and iOS.
    location.href = `sms:${number.replace(/[^+\d]/g, '')}?&body=${encodeURIComponent(text)}`;
    return Promise.resolve();
  }

  /** No permission is needed, as the messaging application sends the text. */
  hasPermission = () => Promise.resolve(true);
  requestPermission = () => Promise.resolve();
}
