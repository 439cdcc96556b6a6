import { inject } from '@angular/core';
import { Say } from '../../core/dialogs/say.service';
import { LockAccessProblem } from '../../core/locks/lock-finder';
import { knownRefusals } from '../../core/locks/lock-refusals';
import { HttpErrorObject, hasResponse } from '../../core/model/http-error';
import { LockErrorRecord } from '../../core/model/lock';

/** State of an action on a lock. Texts are translation keys. */
export type LockActionState =
  | { phase: 'form' }
  | { phase: 'busy'; text: string; showsDrawing?: boolean }
  | { phase: 'done'; text: string }
  | { phase: 'failed'; failure: LockErrorRecord; buttonLabel: string; retry?: () => unknown };

/** Why an action failed: the lock was not reachable, it refused, or the cloud did. */
type FailureReason = LockAccessProblem | 'refused' | 'cloud';

const failureTexts: Record<FailureReason, [code: string, message: string, buttonLabel: string]> = {
  phone: ['105', 'NoPlugin.locks', 'LockFrame.goBack'],
  bluetooth: ['102', 'LockFrame.bluetooth', 'common.retry'],
  internet: ['102', 'LockFrame.internet', 'LockFrame.goBack'],
  none: ['10333', 'LockFrame.lockNotFound', 'LockFrame.goBack'],
  missing: ['1033', 'LockFrame.lockNotFound', 'LockFrame.goBack'],
  refused: ['103', 'LockFrame.timedOut', 'LockFrame.goBack'],
  cloud: ['104', 'LockFrame.internet', 'common.retry'],
};

/** Text for a lock's error message, which is mostly a code, or for a missing response. */
export function describeRefusal(reply: string): [text: string, values?: object] {
  if (!reply) return ['LockFrame.timedOut'];
  const text = knownRefusals[reply];
  if (text) return [text];
  return /^-?\d/.test(reply) ? ['LockFrame.refused', { word: reply }] : [reply];
}

/** Whether the cloud rejected a request, which may still be carried out after other failures. */
export const isRefusedByCloud = (failure?: HttpErrorObject) => {
  const status = failure?.status ?? 0;
  return status >= 400 && status < 500;
};

/** The cloud's error message; empty if it did not respond. */
export function cloudErrorMessage(failure?: HttpErrorObject): string {
  const { message } = Object(failure?.error) as { message?: unknown };
  if (!hasResponse(failure)) return '';
  return message && typeof message === 'string' ? message : 'LockFrame.declined';
}

/**
 * Creates failed states whose codes start with `prefix`. `detail` is a message from the lock or the
 * cloud; without `retry` the button closes the screen.
 */
export function failedStateFactory(prefix: string) {
  const say = inject(Say);
  return (
    reason: FailureReason,
    { detail = '', retry }: { detail?: string; retry?: () => unknown } = {},
  ) => {
    const [code, message, buttonLabel] = failureTexts[reason];
    const failure = {
      head: say.translate('common.error'),
      message: detail ? say.translate(...describeRefusal(detail)) : say.translate(message),
      code: prefix + code,
    };
    return {
      phase: 'failed',
      failure,
      buttonLabel,
      ...(retry && { retry }),
    } satisfies LockActionState;
  };
}
