import { inject, Service } from '@angular/core';
import { Err, Ok } from '../model/http-error';
import { AlertService } from './alert.service';
import { Say } from './say.service';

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
  const say = inject(Say);

  return async (
    { head, text = '', cancel = 'common.cancel', ok, values }: Question,
    agreed: () => unknown,
  ) => {
    if (question.isOpen) return;
    question.isOpen = true;
    try {
      await alert.showConfirm(
        say.text(head, values),
        say.text(text, values),
        say.text(cancel),
        say.text(ok),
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
