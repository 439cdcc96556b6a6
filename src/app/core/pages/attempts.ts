import { signal, WritableSignal } from '@angular/core';
import { Err, Ok } from '../model/http-error';
import { Request, sendUntilDone } from '../requests';

/**
 * Sends one request at a time: while it is under way, a further tap sends nothing; nor does it while
 * `done` is still at work, such as leaving the page.
 */
export function oneRequest() {
  const busy = signal(false);
  return {
    busy: busy.asReadonly(),
    send<Answer>(
      request: Request<Answer>,
      done: (answer: Answer) => unknown,
      failed: Err = () => undefined,
    ) {
      if (busy()) return;
      busy.set(true);
      sendUntilDone(request, done, failed, () => busy.set(false));
    },
  };
}

/** While the deed is under way, a further tap does not start it again. */
export function oneRun<Values extends unknown[]>(deed: (...values: Values) => Promise<unknown>) {
  let running = false;
  return async (...values: Values) => {
    if (running) return;
    running = true;
    await deed(...values).finally(() => (running = false));
  };
}

/** Lets through only the answers to the newest attempt. */
export function newestOnly() {
  let newest = 0;
  return <Values extends unknown[]>(handler: (...values: Values) => void) => {
    const own = ++newest;
    return (...values: Values) => {
      if (own === newest) handler(...values);
    };
  };
}

/**
 * Brings the cloud to what the user chose last, one request at a time. `shown` has his choice at
 * once, and what the cloud agreed to last when it refuses.
 */
export function lastChoice<Value>(
  shown: WritableSignal<Value>,
  send: (value: Value, ok: Ok<unknown>, err: Err) => void,
) {
  let agreed: Value;
  let busy = false;

  const settle = () => {
    const value = shown();
    busy = value !== agreed;
    if (!busy) return;
    const refused = () => {
      if (shown() === value) shown.set(agreed);
      settle();
    };
    send(
      value,
      () => {
        agreed = value;
        settle();
      },
      refused,
    );
  };
  return (value: Value) => {
    if (!busy) agreed = shown();
    shown.set(value);
    if (!busy) settle();
  };
}

/** Answers nothing when it takes more than a few seconds. */
export const soon = <Answer>(answer: Promise<Answer>): Promise<Answer | undefined> =>
  Promise.race([answer, new Promise<undefined>((done) => setTimeout(done, 4000))]);
