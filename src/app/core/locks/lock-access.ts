import { inject, Service } from '@angular/core';
import { macIDToDeviceId } from '../utils/devices';
import { outbox } from '../homes/outbox';
import { LockRecord } from '../model/lock';
import { failureOf, outcomeOf } from '../requests';
import { LocalService } from '../storage/local.service';
import { parseList, TT_API_INTENTS } from './lock-intents';

/** What opens a lock of the outside platform over Bluetooth: for nobody to see or log. */
export interface LockAccessData {
  lockData: string;
  lockMac: string;
  /** Under which the outside platform knows it. */
  lockId?: unknown;
}

const findLock = (locks: LockAccessData[], wd_id: string) =>
  locks.find(({ lockMac }) => macIDToDeviceId(String(lockMac)) === wd_id);

interface RenewedAccess {
  home: string;
  /** The id of the lock's record. */
  UDid: string;
  lockData: string;
  /** What the cloud may still have. */
  old: string[];
}

/**
 * The access data that locks have given themselves. Until the cloud has them, nobody but this phone
 * reaches the lock. `wd_id` is the lock's own id.
 */
@Service()
export class LockAccess {
  private readonly local = inject(LocalService);
  private readonly outbox = outbox<RenewedAccess>(
    'wubo_untoldAccess',
    async (ds, wd_id, { home: home_id, UDid, lockData, old }) => {
      const question = { intent: TT_API_INTENTS.LOCK_DETAILS, home_id };
      const { answer, failure } = await outcomeOf((ok, err) =>
        ds.postTongTongApi(question, ok, err),
      );
      const known = findLock(parseList(answer), wd_id);
      // Who has reset the lock since, has newer ones than this phone.
      if (failure || (known && !old.includes(known.lockData))) return failure;
      const body = { intent: TT_API_INTENTS.UPDATELOCKDATA, home_id, UDid, lockData };
      return failureOf((ok, err) => ds.postTongTongApi(body, ok, err));
    },
  );

  readonly flush = this.outbox.flush;

  /** One of those that the cloud lists, with the access data that it has by now. */
  findLatest(wd_id: string, listed: LockAccessData[]): LockAccessData | undefined {
    const lock = findLock(listed, wd_id);
    const renewed = this.outbox.get(wd_id);
    return lock && renewed?.old.includes(lock.lockData)
      ? { ...lock, lockData: renewed.lockData }
      : lock;
  }

  /** A lock has other access data than `before`. Answers whether the cloud has heard it; otherwise it will. */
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
