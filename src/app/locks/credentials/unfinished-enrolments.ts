import { inject, Service } from '@angular/core';
import { persistentList } from '../../core/homes/kept-list';
import { BLEService } from '../../core/locks/ble.service';
import { OutsideLock } from '../../core/locks/lock-access';
import { LockFinder } from '../../core/locks/lock-finder';
import { LockRecord } from '../../core/model/lock';
import { LocalService } from '../../core/storage/local.service';
import { isTimeout, timeoutMs, withTimeout } from '../frame/lock-answers';
import { CredentialKind } from './credential';

/** What a lock learns by touch, and gives a number of its own. */
type Learnt = Exclude<CredentialKind, 'passcode'>;

interface Enrolment {
  home: string;
  lock: Pick<LockRecord, '_id' | 'wd_id'>;
  kind: Learnt;
  /** The numbers that the lock knew before. */
  before: string[];
  begunMs: number;
}

const idOf = ({ lock, kind }: Enrolment) => `${lock._id} ${kind}`;
/** A lock waits for each touch as long as the phone does. */
const longestMs = 5 * timeoutMs;

/**
 * The fingers and cards that locks are learning. Where the phone is closed or cut off meanwhile, only the
 * lock's own list tells what has come of it.
 */
@Service()
export class UnfinishedEnrolments {
  private readonly ble = inject(BLEService);
  private readonly finder = inject(LockFinder);
  private readonly local = inject(LocalService);
  private readonly list = persistentList<Enrolment>('unfinished_enrolments', idOf);
  /** Those that a screen follows. */
  private readonly followed = new Set<string>();

  /** Resolves when it is written down, with what to call once its end is known; rejects when the lock is silent. */
  async begin({ _id, wd_id }: LockRecord, kind: Learnt, access: OutsideLock) {
    const now = await this.numbers(kind, access).catch((error: unknown) => {
      if (isTimeout(error)) throw error;
      return undefined;
    });
    const lock = { _id, wd_id };
    const id = `${_id} ${kind}`;
    // What came of the one before is not known yet either.
    const last = (await this.list.all()).find((one) => idOf(one) === id);
    const before = last?.before ?? now;
    const home = this.local.getCurrentHome() ?? '';
    this.followed.add(id);
    if (before) await this.list.put({ home, lock, kind, before, begunMs: Date.now() });
    return {
      decided: () => {
        this.followed.delete(id);
        if (!last) void this.list.remove(id);
      },
      letGo: () => void this.followed.delete(id),
    };
  }

  /** Has `take` see to each number that a lock knows since an enrolment was cut off. */
  async lookInto(
    take: (one: Pick<Enrolment, 'home' | 'lock' | 'kind'> & { number: string }) => Promise<unknown>,
  ) {
    for (const one of await this.list.all()) {
      const { home, lock, kind, before, begunMs } = one;
      if (this.followed.has(idOf(one)) || home !== this.local.getCurrentHome()) continue;
      // Nobody is asked to switch it on.
      if (!(await this.ble.isBluetoothOn())) return;
      const access = await this.finder.find(lock.wd_id, { needsBluetooth: false });
      const isGone = access === 'none' || access === 'missing';
      const known =
        typeof access === 'string'
          ? undefined
          : await this.numbers(kind, access).catch(() => undefined);
      for (const number of known ?? [])
        if (!before.includes(number)) await take({ home, lock, kind, number });
      // The lock may still be learning.
      if (isGone || (known && Date.now() - begunMs > longestMs)) await this.list.remove(idOf(one));
    }
  }

  private numbers = (kind: Learnt, { lockData, lockMac }: OutsideLock): Promise<string[]> =>
    withTimeout(
      kind === 'fingerprint'
        ? this.ble.tongTongGetAllFingerprints(lockData, lockMac)
        : this.ble.tongTongGetAllKeyCards(lockData, lockMac),
    );
}
