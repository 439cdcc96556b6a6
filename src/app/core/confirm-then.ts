import { inject, Service } from '@angular/core';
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

/** The second tap on an answer may reach a row under the dialog that asks something else. */
@Service()
class OpenQuestion {
  isOpen = false;
}

/** Asks, one question at a time; `agreed` follows when the user agrees. */
export function askFirst() {
  const question = inject(OpenQuestion);
  const alert = inject(AlertService);
  const translate = inject(TranslateService);
  const say = (key = '', values?: object) => key && (translate.instant(key, values) as string);

  return async (
    { head, text, cancel = 'common.cancel', ok, values }: Question,
    agreed: () => unknown,
  ) => {
    if (question.isOpen) return;
    question.isOpen = true;
    try {
      await alert.showConfirm(
        say(head, values),
        say(text, values),
        say(cancel),
        say(ok),
        () => undefined,
        () => void agreed(),
      );
    } finally {
      question.isOpen = false;
    }
  };
}

/** Asks first, sends the request when the user agrees, and goes on only after the cloud agreed too. */
export function confirmThen() {
  const ask = askFirst();
  return <Answer>(
    question: Question,
    request: (ok: Ok<Answer>, err: Err) => void,
    done: Ok<Answer>,
    failed: Err = () => undefined,
  ) => ask(question, () => request(done, failed));
}
