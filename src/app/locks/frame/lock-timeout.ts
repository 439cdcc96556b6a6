import { delay } from '../../core/utils/time';

/** How long a lock may say nothing at all. */
export const lockTimeoutMs = 40_000;

const timeoutError = new Error();

/** What a lock answers; one that stays silent rejects without a word, as one does whose link breaks. */
export const withTimeout = <Answer>(answer: Promise<Answer>): Promise<Answer> =>
  Promise.race([answer, delay(lockTimeoutMs).then(() => Promise.reject<Answer>(timeoutError))]);

/** Whether a lock has refused in so many words. Without one it may have done as it was told. */
export const isLockRefusal = (error: unknown) => !!(error as Error).message;
/** A lock whose link broke may answer when it is asked again; a silent one will not. */
export const isTimeout = (error: unknown) => error === timeoutError;
