import { inject, signal } from '@angular/core';
import { LockFinder, LockAccessProblem } from '../../core/locks/lock-finder';
import { LockAccessArgs } from '../../platform/lock-vendor-sdk/lock-vendor-sdk';
import { accessCheck } from './access-check';
import { failedStateFactory, LockActionState } from './lock-action-state';
import { ShownLock } from './shown-lock';
import { withTimeout } from './lock-timeout';

/**
 * Runs actions on the shown lock and tracks their state. Access data are looked up each time:
 * another phone may have changed them.
 */
export function lockConnection(prefix: string, findOptions?: Parameters<LockFinder['find']>[1]) {
  const finder = inject(LockFinder);
  const { record } = inject(ShownLock);
  const checkAccess = accessCheck();
  const toFailedState = failedStateFactory(prefix);
  const state = signal<LockActionState>({ phase: 'form' });

  /** Resolves to the lock's response; rejects with its error, or if it is unreachable. */
  const run = async <Answer>(
    action: (...access: LockAccessArgs) => Promise<Answer>,
  ): Promise<Answer> => {
    const access = await finder.find(record().wd_id, findOptions);
    if (typeof access === 'string') throw new LockUnreachableError(access);
    return checkAccess(withTimeout(action(access.lockData, access.lockMac)));
  };

  /** The same, showing progress and failures in `state`. Resolves to undefined after a failure. */
  const runWithProgress = async <Answer>(
    action: (...access: LockAccessArgs) => Promise<Answer>,
    busyText = 'LockFrame.connecting',
  ): Promise<{ answer: Answer } | undefined> => {
    // Ignore a double tap.
    if (state().phase === 'busy') return undefined;
    state.set({ phase: 'busy', text: busyText });
    try {
      return { answer: await run(action) };
    } catch (error) {
      state.set(
        error instanceof LockUnreachableError
          ? toFailedState(error.reason)
          : toFailedState('refused', { detail: (error as Error).message }),
      );
      return undefined;
    }
  };
  return { state, run, runWithProgress, toFailedState };
}

/** Thrown before anything is sent to the lock. */
class LockUnreachableError extends Error {
  constructor(readonly reason: LockAccessProblem) {
    super(reason);
  }
}
