import { inject, Service } from '@angular/core';
import { TranslateService } from '@ngx-translate/core';
import { AlertService } from './alert.service';
import { ToastService } from './toast.service';

/** Shows texts in the user's language. They are dictionary keys; other texts are shown as they are. */
@Service()
export class Say {
  private readonly alerts = inject(AlertService);
  private readonly toasts = inject(ToastService);
  private readonly translations = inject(TranslateService);

  /** How often `gone` was called. */
  goneCount = 0;

  /** `values` are the parameters of the text. */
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

  /** Explains why a page or modal closes itself: its record was deleted. */
  gone(key: string) {
    this.goneCount++;
    this.longToast(key);
  }

  alert(head: string, text = '', values?: object) {
    void this.alerts.showAlert(this.translate(head, values), this.translate(text, values));
  }
}
