import { inject } from '@angular/core';
import { TranslateService } from '@ngx-translate/core';
import { AlertService } from './alert.service';
import { Err, Ok } from './model/http-error';

/** Texts are dictionary keys. */
interface Question {
  head: string;
  text?: string;
  cancel?: string;
  ok: string;
}

/** Asks first, sends the request when the user agrees, and goes on only after the cloud agreed too. */
export function confirmThen() {
  const alert = inject(AlertService);
  const translate = inject(TranslateService);
  const say = (key = '') => key && (translate.instant(key) as string);

  return <Answer>(
    { head, text, cancel = 'common.cancel', ok }: Question,
    request: (ok: Ok<Answer>, err: Err) => void,
    done: Ok<Answer>,
    failed: Err = () => undefined,
  ) =>
    alert.showConfirm(
      say(head),
      say(text),
      say(cancel),
      say(ok),
      () => undefined,
      () => request(done, failed),
    );
}
