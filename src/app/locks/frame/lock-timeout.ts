import { delay } from '../../core/delay';

/** How long a lock may take to respond. */
export const lockTimeoutMs = 40_000;

const timeoutError = new Error();

/** Rejects without a message if the lock does not respond, like the SDK after a lost connection. */
export const withTimeout = <Answer>(answer: Promise<Answer>): Promise<Answer> =>
  Promise.race([answer, delay(lockTimeoutMs).then(() => Promise.reject<Answer>(timeoutError))]);

/** Whether the lock refused explicitly. Otherwise it may have carried out the command. */
export const isLockRefusal = (error: unknown) => !!(error as Error).message;
/** After a lost connection a lock may respond to another attempt; after a timeout it will not. */
export const isTimeout = (error: unknown) => error === timeoutError;
