import { inject } from '@angular/core';
import { TranslateService } from '@ngx-translate/core';
import { AlertService } from '../core/dialogs/alert.service';
import { makeErrObj } from '../core/model/http-error';
import { failureText } from '../core/rest/failure-text';

/** Says why the cloud let nobody in: the gateway leaves the wording of these requests to the screen. */
export function explainRefusal({ errAsJson = false } = {}) {
  const alert = inject(AlertService);
  const translate = inject(TranslateService);

  return (failure = makeErrObj()) => {
    const { heading, text } = failureText(failure, {
      withoutHead: true,
      heading: translate.instant('common.error') as string,
      errAsJson,
      unknown: translate.instant('common.unknownError') as string,
    });
    void alert.showAlert(heading, text);
  };
}
