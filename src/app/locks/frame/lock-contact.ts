import { inject, signal } from '@angular/core';
import { LockFinder } from '../../core/locks/lock-finder';
import { LockRecord } from '../../core/model/lock';
import { lockFaults, LockMoment } from './lock-moment';
import { heard } from './silence';

/** What a lock of the outside platform is reached with: `lockData` and `lockMac`. */
export type Access = [lockData: string, lockMac: string];

/** Brings a screen to its lock, and tells in `moment` how that stands; `prefix` begins its failures' codes. */
export function lockContact(prefix: string, manner?: Parameters<LockFinder['find']>[1]) {
  const finder = inject(LockFinder);
  const fault = lockFaults(prefix);
  const moment = signal<LockMoment>({ at: 'form' });

  /** Answers what the lock did; nothing when it could not be reached or refused, as the screen shows then. */
  const reach = async <Answer>(
    { wd_id }: LockRecord,
    deed: (...access: Access) => Promise<Answer>,
    text = 'LockFrame.connecting',
  ): Promise<{ answer: Answer; access: Access } | undefined> => {
    // The second of two taps.
    if (moment().at === 'busy') return undefined;
    moment.set({ at: 'busy', text });
    const found = await finder.find(wd_id, manner);
    if (typeof found === 'string') {
      moment.set(fault(found));
      return undefined;
    }
    const access: Access = [found.lockData, found.lockMac];
    try {
      return { answer: await heard(deed(...access)), access };
    } catch (error) {
      moment.set(fault('refused', { told: (error as Error).message }));
      return undefined;
    }
  };
  return { moment, reach, fault };
}
