import { inject, Service } from '@angular/core';
import { EventsService } from '../../core/events.service';
import { delay } from '../../core/delay';
import { persistentList } from '../../core/records/persistent-list';
import { BLEService } from '../../core/locks/ble.service';
import { LockAccessData } from '../../core/locks/lock-access';
import { LockFinder } from '../../core/locks/lock-finder';
import { LockRecord } from '../../core/model/lock';
import { failureOf } from '../../core/requests';
import { LocalService } from '../../core/storage/local.service';
import { isRefusedByCloud } from '../frame/lock-action-state';
import { CredentialKind, TouchCredentialKind } from './credential';
import { CredentialLists, DeletedCredential } from './credential-lists';
import { CredentialsOnLock } from './credentials-on-lock';
import { UnfinishedEnrolments } from './unfinished-enrolments';

/** A credential that a lock has or may have, by its number there. */
interface PendingCredential {
  home: string;
  lock: Pick<LockRecord, '_id' | 'wd_id'>;
  kind: CredentialKind;
  number: string;
  /** Set if it was deleted from the lock, and only the cloud's list is left to update. */
  erased?: DeletedCredential | undefined;
  /** Set if it was found on the lock after an interrupted enrolment: the time. */
  foundMs?: number;
}

const idOf = ({ lock, kind, number }: PendingCredential) => `${lock._id} ${kind} ${number}`;
const timeoutMs = 10_000;
/** Another phone that has just added a credential lists it within this time. */
const listingMs = 60_000;

/** "unknown": the list is not available. "opens": not listed, but the lock did not delete it. */
type Resolution = 'listed' | 'resolved' | 'unknown' | 'opens';

export interface TrackedCredential {
  /** Call when the credential is listed, or known not to be on the lock. */
  settle: () => void;
  /** Call when the screen cannot handle it any further. */
  release: () => Promise<Resolution>;
}

/** Users choose their passcodes; the lock itself numbers fingerprints and cards. */
export type EnrolledCredential =
  { kind: 'passcode'; number: string } | { kind: TouchCredentialKind };

export interface StartedEnrolment {
  /** Set if the number is known from the start. */
  tracked?: TrackedCredential;
  /** Call when the lock does not have the credential. */
  cancel: () => void;
  /** Call when it is unknown whether the lock has added it. */
  interrupt: () => void;
  /** Call when the credential is tracked by its number. */
  complete: () => void;
}

/**
 * Credentials that are on a lock but not yet in the cloud's list, or the reverse. Stored on the
 * phone until both agree: no unlisted credential may keep opening a door.
 */
@Service()
export class PendingCredentials {
  private readonly ble = inject(BLEService);
  private readonly events = inject(EventsService);
  private readonly finder = inject(LockFinder);
  private readonly lists = inject(CredentialLists);
  private readonly local = inject(LocalService);
  private readonly onLock = inject(CredentialsOnLock);
  private readonly list = persistentList('pending_credentials', idOf);
  private readonly unfinished = inject(UnfinishedEnrolments);
  /** Credentials that a screen is still handling. */
  private readonly trackedIds = new Set<string>();

  constructor() {
    this.events.subscribe('wubo_internet', (status) => {
      // The status is stored after all subscribers have been called.
      if (status === 'online') queueMicrotask(() => void this.resolvePending());
    });
  }

  /** Stores that a lock is about to add a credential. Only then may the lock be told. */
  async startEnrolment(
    lock: LockRecord,
    credential: EnrolledCredential,
    access: LockAccessData,
  ): Promise<StartedEnrolment> {
    if (credential.kind === 'passcode') {
      const tracked = await this.track(lock, 'passcode', credential.number);
      const noop = () => undefined;
      return { tracked, cancel: tracked.settle, interrupt: noop, complete: noop };
    }
    const { settle, release } = await this.unfinished.start(lock, credential.kind, access);
    return { cancel: settle, interrupt: release, complete: settle };
  }

  /** Resolves once stored; only then may the lock be changed. */
  async track(
    { _id, wd_id }: LockRecord,
    kind: CredentialKind,
    number: string,
    erased?: DeletedCredential,
  ): Promise<TrackedCredential> {
    const home = this.local.getCurrentHome() ?? '';
    const pending: PendingCredential = { home, lock: { _id, wd_id }, kind, number, erased };
    const id = idOf(pending);
    this.trackedIds.add(id);
    await this.list.put(pending);
    return {
      settle: () => {
        this.trackedIds.delete(id);
        void this.list.remove(id);
      },
      release: () => {
        this.trackedIds.delete(id);
        return this.resolve(pending);
      },
    };
  }

  /** Resolves when the locks are free again, at the latest after a timeout. */
  resolvePending(): Promise<unknown> {
    const resolved = this.list.all().then(async (all) => {
      // Locks handle one command at a time.
      for (const one of all) if (!this.trackedIds.has(idOf(one))) await this.resolve(one);
      let hasFound = false;
      await this.unfinished.resolveUnfinished(async (one) => {
        const id = idOf(one);
        if (this.trackedIds.has(id) || all.some((known) => idOf(known) === id)) return;
        await this.list.put({ ...one, foundMs: Date.now() });
        hasFound = true;
      });
      if (hasFound) setTimeout(() => void this.resolvePending(), listingMs);
    });
    return Promise.race([resolved, delay(timeoutMs)]);
  }

  private async resolve(pending: PendingCredential): Promise<Resolution> {
    if (pending.home !== this.local.getCurrentHome()) return 'unknown';
    if (pending.erased) return this.completeDeletion(pending, pending.erased);
    if (pending.foundMs && Date.now() - pending.foundMs < listingMs) return 'unknown';
    const isListed = await this.lists.checkExists(pending.lock._id, pending.kind, pending.number);
    if (isListed === 'internet') return 'unknown';
    if (isListed === false && !(await this.deleteFromLock(pending))) return 'opens';
    await this.list.remove(idOf(pending));
    return isListed === true ? 'listed' : 'resolved';
  }

  private async completeDeletion(
    pending: PendingCredential,
    erased: DeletedCredential,
  ): Promise<Resolution> {
    const { lock, kind } = pending;
    const isOnLock = erased.isUnconfirmed && (await this.isOnLock(pending));
    const isListed = !isOnLock && (await this.lists.isListed(lock._id, kind, erased));
    if (isOnLock === undefined && erased.isUnconfirmed) return 'unknown';
    if (isListed === 'internet') return 'unknown';
    if (isListed) return this.removeFromCloud(pending, erased);
    await this.list.remove(idOf(pending));
    return 'resolved';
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
    return 'resolved';
  }

  private async deleteFromLock({ lock, kind, number }: PendingCredential): Promise<boolean> {
    const found = await this.findAccess(lock.wd_id);
    // The lock itself has left the home.
    if (typeof found === 'string') return found === 'none' || found === 'missing';
    return this.onLock.remove(kind, number, found).then(
      () => true,
      () => false,
    );
  }

  /** Undefined if unknown. */
  private async isOnLock({ lock, kind, number }: PendingCredential): Promise<boolean | undefined> {
    const found = await this.findAccess(lock.wd_id);
    if (typeof found === 'string') return found === 'none' || found === 'missing' || undefined;
    return this.onLock.has(kind, number, found);
  }

  /** Does not ask the user to enable Bluetooth. */
  private findAccess = async (wd_id: string) =>
    (await this.ble.isBluetoothOn())
      ? this.finder.find(wd_id, { needsBluetooth: false })
      : 'bluetooth';
}
