import { inject } from '@angular/core';
import { TranslateService } from '@ngx-translate/core';
import { ToastService } from './toast.service';

/** Says that a screen is still to come. */
export function notAvailable() {
  const toast = inject(ToastService);
  const translate = inject(TranslateService);
  return () => void toast.bottomToast_Short(translate.instant('common.notAvailable') as string);
}
