import { Service } from '@angular/core';
import { Capacitor } from '@capacitor/core';
import { ExternalLinks } from './external-links';

@Service()
export class PhoneExternalLinks implements ExternalLinks {
  open(link: string) {
    // On iOS, web links open through Capacitor's browser plugin. Other links, such as `mailto:`,
    // and all links on Android go to `window.open`.
    if (Capacitor.getPlatform() === 'ios' && /^https?:/.test(link))
      void import('@capacitor/browser').then(({ Browser }) => Browser.open({ url: link }));
    else window.open(link, '_system');
  }
}
