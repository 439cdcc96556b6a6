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
  /** What head and text are filled in with. */
  values?: object;
}

/**
 * Asks first, once at a time, sends the request when the user agrees, and goes on only after the
 * cloud agreed too.
 */
export function confirmThen() {
  const alert = inject(AlertService);
  const translate = inject(TranslateService);
  const say = (key = '', values?: object) => key && (translate.instant(key, values) as string);

  let asking = false;
  return async <Answer>(
    { head, text, cancel = 'common.cancel', ok, values }: Question,
    request: (ok: Ok<Answer>, err: Err) => void,
    done: Ok<Answer>,
    failed: Err = () => undefined,
  ) => {
    if (asking) return;
    asking = true;
    await alert.showConfirm(
      say(head, values),
      say(text, values),
      say(cancel),
      say(ok),
      () => undefined,
      () => request(done, failed),
    );
    asking = false;
  };
}
