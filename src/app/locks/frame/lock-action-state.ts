import { inject } from '@angular/core';
import { Say } from '../../core/dialogs/say.service';
import { LockAccessProblem } from '../../core/locks/lock-finder';
import { HttpErrorObject, hasResponse } from '../../core/model/http-error';
import { LockErrorRecord } from '../../core/model/lock';

/** How a deed on a lock stands, beside its form; texts are keys of the dictionary. */
export type LockActionState =
  | { phase: 'form' }
  | { phase: 'busy'; text: string; showsDrawing?: boolean }
  | { phase: 'done'; text: string }
  | { phase: 'failed'; failure: LockErrorRecord; buttonLabel: string; retry?: () => unknown };

/** Why a deed failed: no access to the lock, its own refusal, or that of the cloud afterwards. */
type FailureReason = LockAccessProblem | 'refused' | 'cloud';

const failureTexts: Record<FailureReason, [code: string, message: string, way: string]> = {
  phone: ['105', 'NoPlugin.locks', 'LockFrame.goBack'],
  bluetooth: ['102', 'LockFrame.bluetooth', 'common.retry'],
  internet: ['102', 'LockFrame.internet', 'LockFrame.goBack'],
  none: ['10333', 'LockFrame.lockNotFound', 'LockFrame.goBack'],
  missing: ['1033', 'LockFrame.lockNotFound', 'LockFrame.goBack'],
  refused: ['103', 'LockFrame.timedOut', 'LockFrame.goBack'],
  cloud: ['104', 'LockFrame.internet', 'common.retry'],
};

/** What the user reads of a lock's own word for its refusal, which is mostly a code, and of its silence. */
export const describeRefusal = (reply: string): [text: string, values?: object] =>
  !reply
    ? ['LockFrame.timedOut']
    : /^-?\d/.test(reply)
      ? ['LockFrame.refused', { word: reply }]
      : [reply];

/** Whether the cloud has turned an order down. One that does not answer, or breaks down, may have passed it on. */
export const isRefusedByCloud = (failure?: HttpErrorObject) => {
  const status = failure?.status ?? 0;
  return status >= 400 && status < 500;
};

/** What the cloud says of its refusal; nothing when it did not answer. */
export function cloudErrorMessage(failure?: HttpErrorObject): string {
  const { message } = Object(failure?.error) as { message?: unknown };
  if (!hasResponse(failure)) return '';
  return message && typeof message === 'string' ? message : 'LockFrame.declined';
}

/**
 * The failures of one screen, whose codes begin with `prefix`. `told` is what the lock or the cloud said;
 * without `retry` the only way on is to close the screen.
 */
export function failedStateFactory(prefix: string) {
  const say = inject(Say);
  return (
    reason: FailureReason,
    { told = '', retry }: { told?: string; retry?: () => unknown } = {},
  ) => {
    const [code, message, buttonLabel] = failureTexts[reason];
    const failure = {
      head: say.translate('common.error'),
      message: told ? say.translate(...describeRefusal(told)) : say.translate(message),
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
