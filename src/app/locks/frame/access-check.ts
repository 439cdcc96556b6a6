import { inject } from '@angular/core';
import { BLEService } from '../../core/locks/ble.service';
import { LockFinder } from '../../core/locks/lock-finder';
import { accessLostText, isAccessRefused } from '../../core/locks/lock-refusals';
import { withTimeout } from './lock-timeout';
import { ShownLock } from './shown-lock';

/** Whether the lock accepts no phone of this home any more. Only resetting it by hand helps. */
export const isAccessLost = (error: unknown) => (error as Error).message === accessLostText;

/**
 * Passes on responses of the shown lock. After a refusal it finds out whether the access is lost: the lock
 * then also refuses a plain reading with the newest access data.
 */
export function accessCheck() {
  const ble = inject(BLEService);
  const finder = inject(LockFinder);
  const { record } = inject(ShownLock);

  const checkForRefusal = async () => {
    const access = await finder.find(record().wd_id, { needsBluetooth: false });
    if (typeof access === 'string') return false;
    const reading = withTimeout(ble.tongTongGetLockTime(access.lockData, access.lockMac));
    return reading.then(() => false, isAccessRefused);
  };

  return async <Answer>(answer: Promise<Answer>): Promise<Answer> => {
    try {
      return await answer;
    } catch (error) {
      const isLost = isAccessRefused(error as Error) && (await checkForRefusal());
      throw isLost ? new Error(accessLostText) : error;
    }
  };
}
