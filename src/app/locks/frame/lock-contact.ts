import { inject, signal } from '@angular/core';
import { LockFinder, NoAccess } from '../../core/locks/lock-finder';
import { lockFaults, LockMoment } from './lock-moment';
import { ShownLock } from './shown-lock';
import { withTimeout } from './lock-answers';

/** What a lock of the outside platform is reached with: `lockData` and `lockMac`. */
export type Access = [lockData: string, lockMac: string];

/**
 * Brings a screen to its lock, and tells in `moment` how that stands; `prefix` begins its failures'
 * codes. The access data are those of now: another phone may have had the lock change them.
 */
export function lockContact(prefix: string, manner?: Parameters<LockFinder['find']>[1]) {
  const finder = inject(LockFinder);
  const { record } = inject(ShownLock);
  const fault = lockFaults(prefix);
  const moment = signal<LockMoment>({ at: 'form' });

  /** Answers what the lock did; rejects with its word for a refusal, or why it could not be reached. */
  const ask = async <Answer>(deed: (...access: Access) => Promise<Answer>): Promise<Answer> => {
    const found = await finder.find(record().wd_id, manner);
    if (typeof found === 'string') throw new Unreachable(found);
    return withTimeout(deed(found.lockData, found.lockMac));
  };

  /** The same as a moment of its own: answers nothing when that has failed, as the screen shows then. */
  const reach = async <Answer>(
    deed: (...access: Access) => Promise<Answer>,
    text = 'LockFrame.connecting',
  ): Promise<{ answer: Answer } | undefined> => {
    // The second of two taps.
    if (moment().at === 'busy') return undefined;
    moment.set({ at: 'busy', text });
    try {
      return { answer: await ask(deed) };
    } catch (error) {
      moment.set(
        error instanceof Unreachable
          ? fault(error.reason)
          : fault('refused', { told: (error as Error).message }),
      );
      return undefined;
    }
  };
  return { moment, ask, reach, fault };
}

/** The lock was told nothing. */
class Unreachable extends Error {
  constructor(readonly reason: NoAccess) {
    super(reason);
  }
}
