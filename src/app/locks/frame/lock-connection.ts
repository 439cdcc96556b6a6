import { inject, signal } from '@angular/core';
import { LockFinder, LockAccessProblem } from '../../core/locks/lock-finder';
import { failedStateFactory, LockActionState } from './lock-action-state';
import { ShownLock } from './shown-lock';
import { withTimeout } from './lock-timeout';

/** What a lock of the outside platform is reached with: `lockData` and `lockMac`. */
export type AccessArgs = [lockData: string, lockMac: string];

/**
 * Brings a screen to its lock, and tells in `moment` how that stands; `prefix` begins its failures'
 * codes. The access data are those of now: another phone may have had the lock change them.
 */
export function lockConnection(prefix: string, findOptions?: Parameters<LockFinder['find']>[1]) {
  const finder = inject(LockFinder);
  const { record } = inject(ShownLock);
  const toFailedState = failedStateFactory(prefix);
  const state = signal<LockActionState>({ phase: 'form' });

  /** Answers what the lock did; rejects with its word for a refusal, or why it could not be reached. */
  const run = async <Answer>(
    action: (...access: AccessArgs) => Promise<Answer>,
  ): Promise<Answer> => {
    const access = await finder.find(record().wd_id, findOptions);
    if (typeof access === 'string') throw new LockUnreachableError(access);
    return withTimeout(action(access.lockData, access.lockMac));
  };

  /** The same as a moment of its own: answers nothing when that has failed, as the screen shows then. */
  const runWithProgress = async <Answer>(
    action: (...access: AccessArgs) => Promise<Answer>,
    busyText = 'LockFrame.connecting',
  ): Promise<{ answer: Answer } | undefined> => {
    // The second of two taps.
    if (state().phase === 'busy') return undefined;
    state.set({ phase: 'busy', text: busyText });
    try {
      return { answer: await run(action) };
    } catch (error) {
      state.set(
        error instanceof LockUnreachableError
          ? toFailedState(error.reason)
          : toFailedState('refused', { told: (error as Error).message }),
      );
      return undefined;
    }
  };
  return { state, run, runWithProgress, fault: toFailedState };
}

/** The lock was told nothing. */
class LockUnreachableError extends Error {
  constructor(readonly reason: LockAccessProblem) {
    super(reason);
  }
}
