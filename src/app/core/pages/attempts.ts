import { signal } from '@angular/core';
import { Err, Ok } from '../model/http-error';

type Request<Answer> = (ok: Ok<Answer>, err: Err) => void;

/**
 * Sends one request at a time: while it is under way, a further tap sends nothing; nor does it while
 * `done` is still at work, such as leaving the page.
 */
export function oneAtATime() {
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
      request(
        async (answer) => {
          try {
            await done(answer);
          } finally {
            busy.set(false);
          }
        },
        (failure) => {
          busy.set(false);
          failed(failure);
        },
      );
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
