import { delay } from '../../core/help/time';

/** How long a lock may say nothing at all. */
export const silenceMs = 40_000;

/** What a lock answers; one that stays silent refuses without a word. */
export const heard = <Answer>(answer: Promise<Answer>): Promise<Answer> =>
  Promise.race([answer, delay(silenceMs).then(() => Promise.reject<Answer>(new Error()))]);
