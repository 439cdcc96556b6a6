import { inject, Service } from '@angular/core';
import { EventsService } from '../../core/events.service';
import { delay } from '../../core/help/time';
import { BLEService } from '../../core/locks/ble.service';
import { LockFinder } from '../../core/locks/lock-finder';
import { LockRecord } from '../../core/model/lock';
import { CacheStoreService } from '../../core/storage/cache-store.service';
import { LocalService } from '../../core/storage/local.service';
import { CredentialKind } from './credential';
import { CredentialLists } from './credential-lists';
import { credentialRemoval } from './credential-removal';

/** What a lock may have taken, by its number there. */
interface Pending {
  home: string;
  lock: Pick<LockRecord, '_id' | 'wd_id'>;
  kind: CredentialKind;
  number: string;
}

const idOf = ({ lock, kind, number }: Pending) => `${lock._id} ${kind} ${number}`;
const key = 'pending_credentials';
const patienceMs = 10_000;

/** "unknown": the list cannot be read. "opens": it is in no list, and the lock does not delete it. */
export type Decision = 'decided' | 'unknown' | 'opens';

/**
 * What locks have taken, or may have, before the cloud lists it: in the end it is listed or deleted, or
 * nobody would know what else opens the door. It is kept, encrypted, over the end of the application,
 * and looked into whenever a lock is opened or the cloud comes back.
 */
@Service()
export class PendingCredentials {
  private readonly ble = inject(BLEService);
  private readonly cache = inject(CacheStoreService);
  private readonly finder = inject(LockFinder);
  private readonly lists = inject(CredentialLists);
  private readonly local = inject(LocalService);
  private readonly remove = credentialRemoval();
  private changing: Promise<unknown> = Promise.resolve();
  /** Those on which a screen is still at work. */
  private readonly held = new Set<string>();

  constructor() {
    inject(EventsService).subscribe('wubo_internet', (status) => {
      // The status is stored when everyone has heard of it.
      if (status === 'online') queueMicrotask(() => void this.lookInto());
    });
  }

  /** Resolves when it is written down: only then the lock may be told. */
  async hold({ _id, wd_id }: LockRecord, kind: CredentialKind, number: string) {
    const home = this.local.getCurrentHome() ?? '';
    const one: Pending = { home, lock: { _id, wd_id }, kind, number };
    const id = idOf(one);
    this.held.add(id);
    await this.change((all) => [...all.filter((other) => idOf(other) !== id), one]);
    return {
      /** The cloud lists it, or the lock has not taken it. */
      decided: () => {
        this.held.delete(id);
        void this.drop(one);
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
    const looked = this.kept().then(async (all) => {
      // A lock does one thing at a time.
      for (const one of all) if (!this.held.has(idOf(one))) await this.decide(one);
    });
    return Promise.race([looked, delay(patienceMs)]);
  }

  private async decide(one: Pending): Promise<Decision> {
    const isListed =
      one.home === this.local.getCurrentHome()
        ? await this.lists.has(one.lock._id, one.kind, one.number)
        : undefined;
    if (isListed === undefined) return 'unknown';
    if (!isListed && !(await this.deleteOnLock(one))) return 'opens';
    await this.drop(one);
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

  private kept = async () =>
    (await this.cache.getPlainData<Pending[]>(key).catch(() => undefined)) ?? [];

  private drop = (one: Pending) =>
    this.change((all) => all.filter((other) => idOf(other) !== idOf(one)));

  private change(edit: (all: Pending[]) => Pending[]) {
    this.changing = this.changing.then(async () => {
      await this.cache
        .setPlainData(key, edit(await this.kept()))
        .catch((error: unknown) => console.error('What a lock may have taken was not kept', error));
    });
    return this.changing;
  }
}
