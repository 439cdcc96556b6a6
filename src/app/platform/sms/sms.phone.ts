import { Service } from '@angular/core';
import { Sms } from './sms';

@Service()
export class PhoneSms implements Sms {
  compose(number: string, text: string) {
    // "?&body" is what both Android and iOS read.
    location.href = `sms:${number.replace(/[^+\d]/g, '')}?&body=${encodeURIComponent(text)}`;
    return Promise.resolve();
  }

  /** The link needs no permission: the messaging application sends. */
  hasPermission = () => Promise.resolve(true);
  requestPermission = () => Promise.resolve();
}
