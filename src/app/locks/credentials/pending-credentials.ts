import { inject, Service } from '@angular/core';
import { EventsService } from '../../core/events.service';
import { delay } from '../../core/utils/time';
import { persistentList } from '../../core/homes/persistent-list';
import { BLEService } from '../../core/locks/ble.service';
import { LockFinder } from '../../core/locks/lock-finder';
import { LockRecord } from '../../core/model/lock';
import { failureOf } from '../../core/requests';
import { LocalService } from '../../core/storage/local.service';
import { isRefusedByCloud } from '../frame/lock-action-state';
import { CredentialKind } from './credential';
import { CredentialLists, DeletedCredential } from './credential-lists';
import { credentialRemover } from './credential-remover';
import { UnfinishedEnrolments } from './unfinished-enrolments';

/** What a lock may have taken, by its number there. */
interface PendingCredential {
  home: string;
  lock: Pick<LockRecord, '_id' | 'wd_id'>;
  kind: CredentialKind;
  number: string;
  /** The lock opens to it no more, and the cloud is to list it no more. */
  erased?: DeletedCredential | undefined;
}

const idOf = ({ lock, kind, number }: PendingCredential) => `${lock._id} ${kind} ${number}`;
const timeoutMs = 10_000;

/** "unknown": the list cannot be read. "opens": it is in no list, and the lock does not delete it. */
export type Resolution = 'decided' | 'unknown' | 'opens';

/**
 * What locks have taken, or may have, before the cloud lists it: in the end it is listed or deleted, or
 * nobody would know what else opens the door; and what they have forgotten while the cloud still lists
 * it. It is kept, encrypted, over the end of the application,
 * and looked into whenever a lock is opened or the cloud comes back.
 */
@Service()
export class PendingCredentials {
  private readonly ble = inject(BLEService);
  private readonly events = inject(EventsService);
  private readonly finder = inject(LockFinder);
  private readonly lists = inject(CredentialLists);
  private readonly local = inject(LocalService);
  private readonly removeFromLock = credentialRemover();
  private readonly list = persistentList('pending_credentials', idOf);
  private readonly unfinished = inject(UnfinishedEnrolments);
  /** Those on which a screen is still at work. */
  private readonly trackedIds = new Set<string>();

  constructor() {
    this.events.subscribe('wubo_internet', (status) => {
      // The status is stored when everyone has heard of it.
      if (status === 'online') queueMicrotask(() => void this.resolvePending());
    });
  }

  /** Resolves when it is written down: only then the lock may be told. */
  async track(
    { _id, wd_id }: LockRecord,
    kind: CredentialKind,
    number: string,
    erased?: DeletedCredential,
  ) {
    const home = this.local.getCurrentHome() ?? '';
    const pending: PendingCredential = { home, lock: { _id, wd_id }, kind, number, erased };
    const id = idOf(pending);
    this.trackedIds.add(id);
    await this.list.put(pending);
    return {
      /** The cloud lists it, or the lock has not taken it. */
      settle: () => {
        this.trackedIds.delete(id);
        void this.list.remove(id);
      },
      /** The screen can do no more for it. */
      release: (): Promise<Resolution> => {
        this.trackedIds.delete(id);
        return this.resolve(pending);
      },
    };
  }

  /** Resolves when the locks are free again, or it has taken too long. */
  resolvePending(): Promise<unknown> {
    const resolved = this.list.all().then(async (all) => {
      // A lock does one thing at a time.
      for (const one of all) if (!this.trackedIds.has(idOf(one))) await this.resolve(one);
      await this.unfinished.resolveUnfinished(async (one) => {
        if (this.trackedIds.has(idOf(one))) return;
        await this.list.put(one);
        await this.resolve(one);
      });
    });
    return Promise.race([resolved, delay(timeoutMs)]);
  }

  private async resolve(pending: PendingCredential): Promise<Resolution> {
    if (pending.home !== this.local.getCurrentHome()) return 'unknown';
    if (pending.erased) return this.removeFromCloud(pending, pending.erased);
    const isListed = await this.lists.checkExists(pending.lock._id, pending.kind, pending.number);
    if (isListed === 'internet') return 'unknown';
    if (isListed === false && !(await this.deleteFromLock(pending))) return 'opens';
    await this.list.remove(idOf(pending));
    return 'decided';
  }

  private async removeFromCloud(
    pending: PendingCredential,
    erased: DeletedCredential,
  ): Promise<Resolution> {
    const failure = await failureOf((ok, err) =>
      this.lists.remove(pending.lock._id, pending.kind, erased, ok, err, true),
    );
    if (failure && !isRefusedByCloud(failure)) return 'unknown';
    await this.list.remove(idOf(pending));
    this.events.publish('credentials-changed');
    return 'decided';
  }

  /** Nobody is asked to switch Bluetooth on for it. */
  private async deleteFromLock({ lock, kind, number }: PendingCredential): Promise<boolean> {
    if (!(await this.ble.isBluetoothOn())) return false;
    const found = await this.finder.find(lock.wd_id, { needsBluetooth: false });
    // The lock itself has left the home.
    if (typeof found === 'string') return found === 'none' || found === 'missing';
    return this.removeFromLock(kind, number, found).then(
      () => true,
      () => false,
    );
  }
}
