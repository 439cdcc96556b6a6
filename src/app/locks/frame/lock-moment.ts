import { inject } from '@angular/core';
import { Say } from '../../core/dialogs/say.service';
import { NoAccess } from '../../core/locks/lock-finder';
import { HttpErrorObject, isAnswered } from '../../core/model/http-error';
import { LockErrorRecord } from '../../core/model/lock';

/** How a deed on a lock stands, beside its form; texts are keys of the dictionary. */
export type LockMoment =
  | { at: 'form' }
  | { at: 'busy'; text: string; drawn?: boolean }
  | { at: 'done'; text: string }
  | { at: 'failed'; failure: LockErrorRecord; way: string; retry?: () => unknown };

/** Why a deed failed: no access to the lock, its own refusal, or that of the cloud afterwards. */
type Fault = NoAccess | 'refused' | 'cloud';

const faults: Record<Fault, [code: string, message: string, way: string]> = {
  phone: ['105', 'NoPlugin.locks', 'LockFrame.goBack'],
  bluetooth: ['102', 'LockFrame.bluetooth', 'common.retry'],
  internet: ['102', 'LockFrame.internet', 'LockFrame.goBack'],
  none: ['10333', 'LockFrame.lockNotFound', 'LockFrame.goBack'],
  missing: ['1033', 'LockFrame.lockNotFound', 'LockFrame.goBack'],
  refused: ['103', 'LockFrame.timedOut', 'LockFrame.goBack'],
  cloud: ['104', 'LockFrame.internet', 'common.retry'],
};

/** What the user reads of a lock's own word for its refusal, which is mostly a code, and of its silence. */
export const refusal = (word: string): [text: string, values?: object] =>
  !word ? ['LockFrame.timedOut'] : /^-?\d/.test(word) ? ['LockFrame.refused', { word }] : [word];

/** Whether the cloud has turned an order down. One that does not answer, or breaks down, may have passed it on. */
export const cloudRefused = (failure?: HttpErrorObject) => {
  const status = failure?.status ?? 0;
  return status >= 400 && status < 500;
};

/** What the cloud says of its refusal; nothing when it did not answer. */
export function cloudWord(failure?: HttpErrorObject): string {
  const { message } = Object(failure?.error) as { message?: unknown };
  if (!isAnswered(failure)) return '';
  return message && typeof message === 'string' ? message : 'LockFrame.declined';
}

/**
 * The failures of one screen, whose codes begin with `prefix`. `told` is what the lock or the cloud said;
 * without `retry` the only way on is to close the screen.
 */
export function lockFaults(prefix: string) {
  const say = inject(Say);
  return (fault: Fault, { told = '', retry }: { told?: string; retry?: () => unknown } = {}) => {
    const [code, message, way] = faults[fault];
    const failure = {
      head: say.text('common.error'),
      message: told ? say.text(...refusal(told)) : say.text(message),
      code: prefix + code,
    };
    return { at: 'failed', failure, way, ...(retry && { retry }) } satisfies LockMoment;
  };
}
