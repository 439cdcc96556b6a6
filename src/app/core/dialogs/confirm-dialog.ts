import { computed, DestroyRef, inject, signal } from '@angular/core';
import { Err } from '../model/http-error';
import { Request, sendUntilDone } from '../requests';
import { AlertService } from './alert.service';
import { Say } from './say.service';

/** Texts are dictionary keys. */
interface Question {
  head: string;
  text?: string;
  cancel?: string;
  ok: string;
  /** Parameters of `head` and `text`. */
  values?: object;
  /** The id of the record, when the same question may be asked for several. */
  of?: string;
}

/** Returns a function that asks the user to confirm, and calls `onConfirm` if they do. */
export function confirmDialog() {
  const caller = inject(DestroyRef);
  const alert = inject(AlertService);
  const say = inject(Say);

  return async (
    { head, text = '', cancel = 'common.cancel', ok, values }: Question,
    onConfirm: () => unknown,
  ) => {
    await alert.showConfirm(
      say.translate(head, values),
      say.translate(text, values),
      say.translate(cancel),
      say.translate(ok),
      () => undefined,
      () => void onConfirm(),
      undefined,
      // The answer to an earlier question may have closed the page.
      () => !caller.destroyed,
    );
  };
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
    await ask(question, () => {
      pendingKeys.update((keys) => [...keys, key]);
      const onEnd = () => pendingKeys.update((keys) => keys.filter((one) => one !== key));
      sendUntilDone(request, done, failed, onEnd);
    });
  };
  return Object.assign(confirm, { busy: computed(() => pendingKeys().length > 0) });
}
