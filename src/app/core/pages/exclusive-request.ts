import { signal } from '@angular/core';
import { Err } from '../model/http-error';
import { Request, sendUntilDone } from '../requests';
import { toggleInSet } from '../utils/values';

/** Sends one request at a time. It stays busy until `done` has ended too, such as closing the page. */
export function exclusiveRequest() {
  const busy = signal(false);
  return {
    busy: busy.asReadonly(),
    /** Does nothing while busy. */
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

/** Returns the action as a function that does nothing while a previous call is `busy`. */
export function exclusiveAction<Values extends unknown[]>(
  action: (...values: Values) => Promise<unknown>,
) {
  const busy = signal(false);
  const run = async (...values: Values) => {
    if (busy()) return;
    busy.set(true);
    await action(...values).finally(() => busy.set(false));
  };
  return Object.assign(run, { busy: busy.asReadonly() });
}

/** As `exclusiveAction`, but for each id separately; `busy` contains the ids. */
export function exclusiveActionPerId<Values extends unknown[]>(
  action: (id: string, ...values: Values) => Promise<unknown>,
) {
  const busy = signal<ReadonlySet<string>>(new Set());
  const run = async (id: string, ...values: Values) => {
    if (busy().has(id)) return;
    busy.update((ids) => toggleInSet(ids, id, true));
    await action(id, ...values).finally(() => busy.update((ids) => toggleInSet(ids, id, false)));
  };
  return Object.assign(run, { busy: busy.asReadonly() });
}

/** As `exclusiveRequest`, but for each id separately; `busy` contains the ids. */
export function exclusiveRequestPerId() {
  const run = exclusiveActionPerId(
    (_id, send: (onEnd: () => void) => void) => new Promise<void>(send),
  );
  return {
    busy: run.busy,
    send<Answer>(
      id: string,
      request: Request<Answer>,
      done: (answer: Answer) => unknown,
      failed: Err = () => undefined,
    ) {
      void run(id, (onEnd) => sendUntilDone(request, done, failed, onEnd));
    },
  };
}

/** Wraps response handlers so that only the one wrapped last is called. */
export function latestOnly() {
  let latest = 0;
  return <Values extends unknown[]>(handler: (...values: Values) => void) => {
    const own = ++latest;
    return (...values: Values) => {
      if (own === latest) handler(...values);
    };
  };
}
