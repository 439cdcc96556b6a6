import { signal } from '@angular/core';
import { toggleInSet } from '../utils/values';
import { Err } from '../model/http-error';
import { Request, sendUntilDone } from '../requests';

/**
 * Sends one request at a time: while it is under way, a further tap sends nothing; nor does it while
 * `done` is still at work, such as leaving the page.
 */
export function exclusiveRequest() {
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

/** While the deed is under way, a further tap does not start it again; `busy` tells so. */
export function exclusiveAction<Values extends unknown[]>(
  deed: (...values: Values) => Promise<unknown>,
) {
  const busy = signal(false);
  const run = async (...values: Values) => {
    if (busy()) return;
    busy.set(true);
    await deed(...values).finally(() => busy.set(false));
  };
  return Object.assign(run, { busy: busy.asReadonly() });
}

/** As `oneRun`, for each record apart: `busy` holds the ids of those for which the deed is under way. */
export function exclusiveActionPerId<Values extends unknown[]>(
  deed: (id: string, ...values: Values) => Promise<unknown>,
) {
  const busy = signal<ReadonlySet<string>>(new Set());
  const run = async (id: string, ...values: Values) => {
    if (busy().has(id)) return;
    busy.update((ids) => toggleInSet(ids, id, true));
    await deed(id, ...values).finally(() => busy.update((ids) => toggleInSet(ids, id, false)));
  };
  return Object.assign(run, { busy: busy.asReadonly() });
}

/** As `oneRequest`, for each record apart: `busy` holds the ids of those whose request is under way. */
export function exclusiveRequestPerId() {
  const run = exclusiveActionPerId(
    (_id, send: (ended: () => void) => void) => new Promise<void>(send),
  );
  return {
    busy: run.busy,
    send<Answer>(
      id: string,
      request: Request<Answer>,
      done: (answer: Answer) => unknown,
      failed: Err = () => undefined,
    ) {
      void run(id, (ended) => sendUntilDone(request, done, failed, ended));
    },
  };
}

/** Lets through only the answers to the newest attempt. */
export function latestOnly() {
  let newest = 0;
  return <Values extends unknown[]>(handler: (...values: Values) => void) => {
    const own = ++newest;
    return (...values: Values) => {
      if (own === newest) handler(...values);
    };
  };
}

/** Answers nothing when it takes more than a few seconds. */
export const undefinedOnTimeout = <Answer>(answer: Promise<Answer>): Promise<Answer | undefined> =>
  Promise.race([answer, new Promise<undefined>((done) => setTimeout(done, 4000))]);
