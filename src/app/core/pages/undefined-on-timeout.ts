import { delay } from '../delay';

const timeoutMs = 4000;

/** Resolves to undefined when the promise takes more than a few seconds. */
export const undefinedOnTimeout = <Value>(promise: Promise<Value>): Promise<Value | undefined> =>
  Promise.race([promise, delay(timeoutMs).then(() => undefined)]);
