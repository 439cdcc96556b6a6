import { inject, Service } from '@angular/core';
import { persistentList } from '../../core/records/persistent-list';
import { BLEService } from '../../core/locks/ble.service';
import { LockAccessData } from '../../core/locks/lock-access';
import { LockFinder } from '../../core/locks/lock-finder';
import { LockRecord } from '../../core/model/lock';
import { LocalService } from '../../core/storage/local.service';
import { isTimeout, lockTimeoutMs } from '../frame/lock-timeout';
import { TouchCredentialKind } from './credential';
import { CredentialsOnLock } from './credentials-on-lock';

interface UnfinishedEnrolment {
  home: string;
  lock: Pick<LockRecord, '_id' | 'wd_id'>;
  kind: TouchCredentialKind;
  /** Numbers on the lock before the enrolment. */
  before: string[];
  begunMs: number;
}

const idOf = ({ lock, kind }: UnfinishedEnrolment) => `${lock._id} ${kind}`;
/** The lock waits for each touch as long as the phone does. */
const maxDurationMs = 5 * lockTimeoutMs;

/**
 * Enrolments of fingerprints and cards in progress. If one is interrupted, only the lock's own list
 * tells whether something was added.
 */
@Service()
export class UnfinishedEnrolments {
  private readonly ble = inject(BLEService);
  private readonly finder = inject(LockFinder);
  private readonly onLock = inject(CredentialsOnLock);
  private readonly local = inject(LocalService);
  private readonly list = persistentList<UnfinishedEnrolment>('unfinished_enrolments', idOf);
  /** Enrolments that a screen is still handling. */
  private readonly trackedIds = new Set<string>();

  /** Resolves once stored; rejects if the lock does not respond. */
  async start({ _id, wd_id }: LockRecord, kind: TouchCredentialKind, access: LockAccessData) {
    const currentNumbers = await this.onLock.readNumbers(kind, access).catch((error: unknown) => {
      if (isTimeout(error)) throw error;
      return undefined;
    });
    const lock = { _id, wd_id };
    const id = `${_id} ${kind}`;
    // The previous enrolment is still unresolved: keep its list.
    const previous = (await this.list.all()).find((one) => idOf(one) === id);
    const before = previous?.before ?? currentNumbers;
    const home = this.local.getCurrentHome() ?? '';
    this.trackedIds.add(id);
    if (before) await this.list.put({ home, lock, kind, before, begunMs: Date.now() });
    return {
      settle: () => {
        this.trackedIds.delete(id);
        if (!previous) void this.list.remove(id);
      },
      release: () => void this.trackedIds.delete(id),
    };
  }

  /** Calls `onFound` for each credential that a lock has gained since an interrupted enrolment. */
  async resolveUnfinished(
    onFound: (
      one: Pick<UnfinishedEnrolment, 'home' | 'lock' | 'kind'> & { number: string },
    ) => Promise<unknown>,
  ) {
    for (const one of await this.list.all()) {
      const { home, lock, kind, before, begunMs } = one;
      if (this.trackedIds.has(idOf(one)) || home !== this.local.getCurrentHome()) continue;
      // Do not ask the user to enable it.
      if (!(await this.ble.isBluetoothOn())) return;
      const access = await this.finder.find(lock.wd_id, { needsBluetooth: false });
      const isGone = access === 'none' || access === 'missing';
      const numbers =
        typeof access === 'string'
          ? undefined
          : await this.onLock.readNumbers(kind, access).catch(() => undefined);
      for (const number of numbers ?? [])
        if (!before.includes(number)) await onFound({ home, lock, kind, number });
      // The lock may still be enrolling.
      if (isGone || (numbers && Date.now() - begunMs > maxDurationMs))
        await this.list.remove(idOf(one));
    }
  }
}
