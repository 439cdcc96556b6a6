import { computed, DestroyRef, inject, signal } from '@angular/core';
import { Err } from '../model/http-error';
import { Request, sendUntilDone } from '../requests';
import { AlertService } from './alert.service';
import { answerExpiry } from './answer-expiry';
import { Say } from './say.service';

/** Texts are dictionary keys. */
export interface Question {
  head: string;
  text?: string;
  /** Whole sentences below the text. */
  notes?: readonly string[];
  cancel?: string;
  ok: string;
  /** Parameters of `head`, `text` and `notes`. */
  values?: object;
  /** The id of the record, when the same question may be asked for several. */
  recordId?: string;
  /**
   * For a question between a tap and its command: it closes after a minute, or when the phone has slept.
   */
  expires?: boolean;
  /** The translated name of that command, such as "Unlock Back Door", which the dialog shows. */
  command?: string | undefined;
}

/**
 * Returns a function that asks the user to confirm. It resolves as soon as they tap a button; to false
 * when the dialog was dismissed or not shown at all.
 */
export function confirmDialog() {
  const caller = inject(DestroyRef);
  const alert = inject(AlertService);
  const say = inject(Say);

  return ({ head, text = '', notes = [], cancel = 'common.cancel', ...question }: Question) =>
    new Promise<boolean>((resolve, reject) => {
      const { ok, values, expires, command } = question;
      const sentences = [text, ...notes].map((key) => say.translate(key, values));
      const expiry = expires ? answerExpiry() : undefined;
      const ask = async () => {
        await alert.showConfirm(
          say.translate(head, values),
          [command, ...sentences].filter(Boolean).join('\n'),
          say.translate(cancel),
          say.translate(ok),
          () => resolve(false),
          () => resolve(!expiry?.hasExpired()),
          undefined,
          // The answer to an earlier question may have closed the page.
          () => !caller.destroyed && !expiry?.hasExpired(),
        );
        resolve(false);
      };
      ask()
        .catch(reject)
        .finally(() => expiry?.stop());
    });
}

/**
 * Returns a function that asks the user to confirm, and then sends the request. The same question is not
 * asked again until `done` has ended.
 */
export function confirmAndSend() {
  const ask = confirmDialog();
  const pendingKeys = signal<readonly string[]>([]);

  const confirm = async <Answer>(
    question: Question,
    request: Request<Answer>,
    done: (answer: Answer) => unknown,
    failed: Err = () => undefined,
  ) => {
    const key = JSON.stringify(question);
    if (pendingKeys().includes(key)) return;
    if (!(await ask(question))) return;
    pendingKeys.update((keys) => [...keys, key]);
    const onEnd = () => pendingKeys.update((keys) => keys.filter((one) => one !== key));
    sendUntilDone(request, done, failed, onEnd);
  };
  return Object.assign(confirm, { busy: computed(() => pendingKeys().length > 0) });
}
