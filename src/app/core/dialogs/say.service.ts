import { inject, Service } from '@angular/core';
import { TranslateService } from '@ngx-translate/core';
import { AlertService } from './alert.service';
import { ToastService } from './toast.service';

/**
 * Speaks to the user in his language. Texts are keys of the dictionary; what is no key, such as the
 * cloud's own words, is said as it stands.
 */
@Service()
export class Say {
  private readonly alerts = inject(AlertService);
  private readonly toasts = inject(ToastService);
  private readonly translations = inject(TranslateService);

  /** How often a screen has said that what it was about is gone. */
  goneCount = 0;

  /** `values` fill in the places that the text leaves open. */
  translate = (key: string, values?: object): string =>
    key && (this.translations.instant(key, values) as string);

  toast(key: string, values?: object) {
    void this.toasts.bottomToast_Short(this.translate(key, values));
  }

  longToast(key: string, values?: object) {
    void this.toasts.bottomToast_Long(this.translate(key, values));
  }

  topToast(key: string, values?: object) {
    void this.toasts.topToast_Short(this.translate(key, values));
  }

  /** Why a page or dialog leaves by itself: what it has shown is no more. */
  gone(key: string) {
    this.goneCount++;
    this.longToast(key);
  }

  alert(head: string, text = '', values?: object) {
    void this.alerts.showAlert(this.translate(head, values), this.translate(text, values));
  }
}
