import { InjectionToken } from '@angular/core';
import { OtherDevice } from '../../core/model/device';
import { LockRecord } from '../../core/model/lock';

/** With what the lock's screen is opened: the lock and its address, and the gateways of its home. */
export interface OpenedLock {
  mac_id: string;
  lock_obj: LockRecord;
  gateway_list: OtherDevice[];
}
export const OPENED_LOCK = new InjectionToken<OpenedLock>('opened lock');
