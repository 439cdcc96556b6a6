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
  /** What head and text are filled in with. */
  values?: object;
  /** Id of the record that it is about, where the same may be asked of several. */
  of?: string;
}

/** Asks when its turn comes; `agreed` follows when the user agrees. */
export function confirmDialog() {
  const asker = inject(DestroyRef);
  const alert = inject(AlertService);
  const say = inject(Say);

  return async (
    { head, text = '', cancel = 'common.cancel', ok, values }: Question,
    agreed: () => unknown,
  ) => {
    await alert.showConfirm(
      say.translate(head, values),
      say.translate(text, values),
      say.translate(cancel),
      say.translate(ok),
      () => undefined,
      () => void agreed(),
      undefined,
      // The answer to another question may have led away from the page that asks.
      () => !asker.destroyed,
    );
  };
}

/**
 * Asks first, sends the request when the user agrees, and goes on only after the cloud agreed too.
 * The same is not asked again before `done` has ended; `busy` tells that something is under way.
 */
export function confirmAndSend() {
  const ask = confirmDialog();
  const underWay = signal<readonly string[]>([]);

  const confirm = async <Answer>(
    question: Question,
    request: Request<Answer>,
    done: (answer: Answer) => unknown,
    failed: Err = () => undefined,
  ) => {
    const key = JSON.stringify(question);
    if (underWay().includes(key)) return;
    await ask(question, () => {
      underWay.update((all) => [...all, key]);
      const ended = () => underWay.update((all) => all.filter((one) => one !== key));
      sendUntilDone(request, done, failed, ended);
    });
  };
  return Object.assign(confirm, { busy: computed(() => underWay().length > 0) });
}
