import { signal } from '@angular/core';
import { Err, Ok } from './model/http-error';

type Request<Answer> = (ok: Ok<Answer>, err: Err) => void;

/** Sends one request at a time: while it is under way, a further tap sends nothing. */
export function oneAtATime() {
  const busy = signal(false);
  return {
    busy: busy.asReadonly(),
    send<Answer>(request: Request<Answer>, done: Ok<Answer>) {
      if (busy()) return;
      busy.set(true);
      request(
        (answer) => {
          busy.set(false);
          done(answer);
        },
        () => busy.set(false),
      );
    },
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
