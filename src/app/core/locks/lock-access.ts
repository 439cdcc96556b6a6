import { inject, Service } from '@angular/core';
import { macIDToDeviceId } from '../utils/devices';
import { outbox } from '../records/outbox';
import { LockRecord } from '../model/lock';
import { failureOf, outcomeOf } from '../requests';
import { LocalService } from '../storage/local.service';
import { parseList, TT_API_INTENTS } from './lock-intents';

/** Opens a vendor's lock over Bluetooth. Secret: never show or log it. */
export interface LockAccessData {
  lockData: string;
  lockMac: string;
  /** The lock's id on the vendor's platform. */
  lockId?: unknown;
}

const findLock = (locks: LockAccessData[], wd_id: string) =>
  locks.find(({ lockMac }) => macIDToDeviceId(String(lockMac)) === wd_id);

/** Stored on the phone: the names of its fields must not change. */
interface RenewedAccess {
  home: string;
  /** The id of the lock's record. */
  UDid: string;
  lockData: string;
  /** Earlier values, which the cloud may still have. */
  old: string[];
}

/**
 * Locks change their access data when some settings change. Keeps the new data until the cloud has stored
 * it: without it no phone could open the lock. `wd_id` is the lock's own id.
 */
@Service()
export class LockAccess {
  private readonly local = inject(LocalService);
  private readonly outbox = outbox<RenewedAccess>(
    'wubo_untoldAccess',
    async (ds, wd_id, { home: home_id, UDid, lockData, old }) => {
      const query = { intent: TT_API_INTENTS.LOCK_DETAILS, home_id };
      const { answer, failure } = await outcomeOf((ok, err) => ds.postTongTongApi(query, ok, err));
      const listed = findLock(parseList(answer), wd_id);
      // Unknown access data in the cloud is newer: another phone has reset the lock.
      if (failure || (listed && !old.includes(listed.lockData))) return failure;
      const body = { intent: TT_API_INTENTS.UPDATELOCKDATA, home_id, UDid, lockData };
      return failureOf((ok, err) => ds.postTongTongApi(body, ok, err));
    },
  );

  readonly flush = this.outbox.flush;

  /** Finds a lock in the cloud's list, and replaces access data that is out of date. */
  findLatest(wd_id: string, listed: LockAccessData[]): LockAccessData | undefined {
    const lock = findLock(listed, wd_id);
    const renewed = this.outbox.get(wd_id);
    return lock && renewed?.old.includes(lock.lockData)
      ? { ...lock, lockData: renewed.lockData }
      : lock;
  }

  /** Resolves to whether the cloud has stored the new access data; if not, it is sent again later. */
  saveRenewed(
    { wd_id, _id: UDid }: LockRecord,
    before: string,
    lockData: string,
  ): Promise<boolean> {
    const old = [...(this.outbox.get(wd_id)?.old ?? []), before];
    this.outbox.put(wd_id, { home: this.local.getCurrentHome() ?? '', UDid, lockData, old });
    return this.outbox.send(wd_id);
  }
}
