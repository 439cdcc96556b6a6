import { Service } from '@angular/core';
import { Capacitor } from '@capacitor/core';
import { OutsideLinks } from './external-links';

@Service()
export class PhoneOutsideLinks implements OutsideLinks {
  open(link: string) {
    if (Capacitor.getPlatform() === 'ios' && /^https?:/.test(link))
      void import('@capacitor/browser').then(({ Browser }) => Browser.open({ url: link }));
    else window.open(link, '_system');
  }
}
