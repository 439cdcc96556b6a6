import { inject, Service } from '@angular/core';
import { EventsService } from '../../core/events.service';
import { delay } from '../../core/utils/time';
import { persistentList } from '../../core/homes/kept-list';
import { BLEService } from '../../core/locks/ble.service';
import { LockFinder } from '../../core/locks/lock-finder';
import { LockRecord } from '../../core/model/lock';
import { failureOf } from '../../core/requests';
import { LocalService } from '../../core/storage/local.service';
import { cloudRefused } from '../frame/lock-moment';
import { CredentialKind } from './credential';
import { CredentialLists, Erased } from './credential-lists';
import { credentialRemoval } from './credential-removal';
import { UnfinishedEnrolments } from './unfinished-enrolments';

/** What a lock may have taken, by its number there. */
interface Pending {
  home: string;
  lock: Pick<LockRecord, '_id' | 'wd_id'>;
  kind: CredentialKind;
  number: string;
  /** The lock opens to it no more, and the cloud is to list it no more. */
  erased?: Erased | undefined;
}

const idOf = ({ lock, kind, number }: Pending) => `${lock._id} ${kind} ${number}`;
const timeoutMs = 10_000;

/** "unknown": the list cannot be read. "opens": it is in no list, and the lock does not delete it. */
export type Decision = 'decided' | 'unknown' | 'opens';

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
  private readonly remove = credentialRemoval();
  private readonly list = persistentList('pending_credentials', idOf);
  private readonly unfinished = inject(UnfinishedEnrolments);
  /** Those on which a screen is still at work. */
  private readonly held = new Set<string>();

  constructor() {
    this.events.subscribe('wubo_internet', (status) => {
      // The status is stored when everyone has heard of it.
      if (status === 'online') queueMicrotask(() => void this.lookInto());
    });
  }

  /** Resolves when it is written down: only then the lock may be told. */
  async hold({ _id, wd_id }: LockRecord, kind: CredentialKind, number: string, erased?: Erased) {
    const home = this.local.getCurrentHome() ?? '';
    const one: Pending = { home, lock: { _id, wd_id }, kind, number, erased };
    const id = idOf(one);
    this.held.add(id);
    await this.list.put(one);
    return {
      /** The cloud lists it, or the lock has not taken it. */
      decided: () => {
        this.held.delete(id);
        void this.list.remove(id);
      },
      /** The screen can do no more for it. */
      letGo: (): Promise<Decision> => {
        this.held.delete(id);
        return this.decide(one);
      },
    };
  }

  /** Resolves when the locks are free again, or it has taken too long. */
  lookInto(): Promise<unknown> {
    const looked = this.list.all().then(async (all) => {
      // A lock does one thing at a time.
      for (const one of all) if (!this.held.has(idOf(one))) await this.decide(one);
      await this.unfinished.lookInto(async (one) => {
        if (this.held.has(idOf(one))) return;
        await this.list.put(one);
        await this.decide(one);
      });
    });
    return Promise.race([looked, delay(timeoutMs)]);
  }

  private async decide(one: Pending): Promise<Decision> {
    if (one.home !== this.local.getCurrentHome()) return 'unknown';
    if (one.erased) return this.strikeOff(one, one.erased);
    const isListed = await this.lists.has(one.lock._id, one.kind, one.number);
    if (isListed === 'internet') return 'unknown';
    if (isListed === false && !(await this.deleteOnLock(one))) return 'opens';
    await this.list.remove(idOf(one));
    return 'decided';
  }

  private async strikeOff(one: Pending, erased: Erased): Promise<Decision> {
    const failure = await failureOf((ok, err) =>
      this.lists.strikeOff(one.lock._id, one.kind, erased, ok, err, true),
    );
    if (failure && !cloudRefused(failure)) return 'unknown';
    await this.list.remove(idOf(one));
    this.events.publish('credentials-changed');
    return 'decided';
  }

  /** Nobody is asked to switch Bluetooth on for it. */
  private async deleteOnLock({ lock, kind, number }: Pending): Promise<boolean> {
    if (!(await this.ble.isBluetoothOn())) return false;
    const found = await this.finder.find(lock.wd_id, { needsBluetooth: false });
    // The lock itself has left the home.
    if (typeof found === 'string') return found === 'none' || found === 'missing';
    return this.remove(kind, number, found).then(
      () => true,
      () => false,
    );
  }
}
