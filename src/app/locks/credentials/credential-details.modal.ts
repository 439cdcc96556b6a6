/*
 * Shows one credential of a lock and deletes it, first from the lock and then from the cloud. A
 * click runs deleteFP, which starts deleteEverywhere: it loads a fresh list, tells the lock to
 * delete unless another valid credential has the same number, and then asks the cloud to remove
 * the entry. These steps share pendingDeletion, which is set before the lock is asked and again
 * before the cloud is, settled on success or a refusal, and otherwise released. Success also
 * reports the deletion and closes the modal.
 */
import { Component, computed, DestroyRef, inject, input } from '@angular/core';
import { IonList } from '@ionic/angular/ion-list';
import { TranslatePipe } from '@ngx-translate/core';
import { LoaderService } from '../../core/dialogs/loader.service';
import { modalCloser } from '../../core/dialogs/modal-opener';
import { Say } from '../../core/dialogs/say.service';
import { formatTime, TimePipe } from '../../core/language/localized-time';
import { LockFinder } from '../../core/locks/lock-finder';
import { TT_PASSCODE_VALIDITY_TYPES } from '../../core/locks/lock-intents';
import { Err, onNotFound, Ok } from '../../core/model/http-error';
import { exclusiveRequest } from '../../core/pages/exclusive-request';
import { answerOf } from '../../core/requests';
import { ActionButton } from '../../ui/action-button';
import { Row } from '../../ui/row';
import {
  credentialFields,
  CredentialKind,
  describeValidity,
  hasExpired,
  ListedCredential,
} from './credential';
import { CredentialLists, DeletedCredential } from './credential-lists';
import { credentialsChangeNotifier } from './credentials-change-notifier';
import { CredentialsOnLock } from './credentials-on-lock';
import { PendingCredentials, TrackedCredential } from './pending-credentials';
import { accessCheck } from '../frame/access-check';
import { LockFrame } from '../frame/lock-frame';
import { isRefusedByCloud, describeRefusal } from '../frame/lock-action-state';
import { isLockRefusal } from '../frame/lock-timeout';
import { ShownLock } from '../frame/shown-lock';

const headings: Record<CredentialKind, string> = {
  fingerprint: 'FingerprintDetailsPage.fingerprintDetails',
  passcode: 'FingerprintDetailsPage.passcodeDetails',
  keycard: 'FingerprintDetailsPage.keycardDetails',
};
/** The lock's error code for being busy. */
const busyCode = '0x401';

/** Details of a credential, which can be deleted from the lock and the cloud. */
@Component({
  selector: 'app-fingerprint-details',
  imports: [ActionButton, IonList, LockFrame, Row, TimePipe, TranslatePipe],
  template: `
    @let record = credential();
    @let heading = headings[kind()] | translate;
    <locks-frame [title]="record.fingerprintName || heading">
      @if (record.fingerprintName) {
        <div class="group-heading" aria-hidden="true">{{ heading }}</div>
      }
      <ion-list [attr.aria-label]="heading">
        @if (kind() === 'passcode') {
          <ui-row
            [label]="'FingerprintDetailsPage.passcode' | translate"
            [value]="record.keyboardPwd"
          />
          <ui-row
            [label]="'FingerprintDetailsPage.passcodeName' | translate"
            [value]="record.keyboardPwdName"
          />
        } @else {
          <ui-row
            [label]="'FingerprintDetailsPage.name' | translate"
            [value]="record.fingerprintName || record.cardName"
          />
        }
        <ui-row
          [label]="'FingerprintDetailsPage.validity' | translate"
          [value]="validity().text | translate"
        />
        @for (time of validity().period; track $index) {
          <ui-row
            [label]="($first ? 'CredentialForm.from' : 'CredentialForm.to') | translate"
            [value]="time | time: 'credentialBound'"
          />
        }
      </ion-list>
      <ui-action-button
        kind="danger"
        [label]="'common.delete' | translate"
        [busy]="deletion.busy()"
        (click)="deleteFP()"
      />
    </locks-frame>
  `,
})
export class FingerprintDetailsPage {
  readonly credential = input.required<ListedCredential>();
  readonly kind = input.required<CredentialKind>();
  protected readonly headings = headings;
  /**
   * Without a period the template's loop adds no rows; otherwise the first time is labelled as the
   * start and the second as the end.
   */
  protected readonly validity = computed(() => describeValidity(this.kind(), this.credential()));
  protected readonly deletion = exclusiveRequest();
  private readonly close = modalCloser();
  private readonly checkAccess = accessCheck();
  private readonly finder = inject(LockFinder);
  private readonly loader = inject(LoaderService);
  private readonly lists = inject(CredentialLists);
  private readonly lock = inject(ShownLock);
  private readonly onLock = inject(CredentialsOnLock);
  private readonly pending = inject(PendingCredentials);
  private readonly say = inject(Say);
  private readonly destroyRef = inject(DestroyRef);
  private readonly notifyIfClosed = credentialsChangeNotifier();

  /** The lock has or may have deleted it, but the cloud may still list it. */
  private pendingDeletion: TrackedCredential | undefined;

  constructor() {
    // While a request runs, its handlers decide what becomes of the tracked deletion, so only an
    // idle page releases it on closing.
    this.destroyRef.onDestroy(() => !this.deletion.busy() && void this.pendingDeletion?.release());
  }

  protected deleteFP = () =>
    this.deletion.send(
      (ok, err) => void this.deleteEverywhere(ok, err),
      () => {
        // Must come before closing: it empties the field, so that the destroy hook does not
        // release a finished deletion.
        this.settleDeletion();
        this.reportDeletion();
        this.notifyIfClosed();
        return this.close(0);
      },
      (failure) => {
        // A refusal ends the tracked deletion. After other failures an open page keeps it, and the
        // destroy hook releases it later. If the page closed during the request, that hook has
        // already run without releasing it, so this must happen here.
        if (isRefusedByCloud(failure)) this.settleDeletion();
        else if (this.destroyRef.destroyed) void this.pendingDeletion?.release();
        // Another phone has already deleted it.
        onNotFound(() => this.close(0))(failure);
      },
    );

  private reportDeletion() {
    const deleted = 'FingerprintDetailsPage.fingerPrintDeleted';
    const { keyboardPwdType, endDate } = this.credential();
    // With an end at 18:00, a one-time passcode deleted at 15:00 gets the alert naming 18:00;
    // deleted at 19:00, it gets the plain toast like other credentials.
    const isOneTime = keyboardPwdType === TT_PASSCODE_VALIDITY_TYPES.ONE_TIME;
    // Locks accept one-time passcodes without having stored them, so that none can be deleted there.
    if (!isOneTime || endDate < Date.now()) return this.say.toast(deleted);
    const time = formatTime(endDate, 'credentialBound');
    this.say.alert(deleted, 'FingerprintDetailsPage.opensUntil', { time });
  }

  private async deleteEverywhere(ok: Ok, err: Err) {
    const kind = this.kind();
    const lock = this.lock.record();
    const number = this.getNumber();
    const listedCredentials = await answerOf<ListedCredential[]>((ok, err) =>
      this.lists.load(lock._id, kind, ok, err, true),
    );
    // Without the list nobody can tell whether another credential shares the number, so this stops
    // before the lock is touched. An empty list is truthy and goes on.
    if (!listedCredentials) return err();
    const { id: idField, number: numberField } = credentialFields[kind];
    const { [idField]: id, startDate, endDate } = this.credential();
    // The lock identifies credentials by number alone: another valid one must keep it.
    const isNumberReused = listedCredentials.some(
      (one) => String(one[numberField]) === number && one[idField] !== id && !hasExpired(kind, one),
    );
    // Here wasKnown is only a starting value, replaced below once the lock has answered. The
    // period tells this credential from a later one with the same id.
    const credential = { id, wasKnown: true, period: [startDate, endDate] as const };
    // If ids 7 and 9 both have number 4821 and 9 is unexpired, deleting 7 skips the lock and only
    // removes 7 from the cloud. If 9 has expired, the lock is asked.
    const wasKnown = isNumberReused || (await this.deleteFromLock(number, credential));
    // Only undefined means failure. False means the lock did not have it, and the cloud's entry
    // must still go; for passcodes it changes the deleteType that is sent.
    if (wasKnown === undefined) return err();
    const deleted = { ...credential, wasKnown };
    // Unlike the record from deleteFromLock, this one is not marked unconfirmed. It is tracked
    // before the cloud is asked, so that a failed request leaves something to release.
    this.pendingDeletion = await this.pending.track(lock, kind, number, deleted);
    this.lists.remove(lock._id, kind, deleted, ok, err, false);
  }

  private settleDeletion() {
    this.pendingDeletion?.settle();
    this.pendingDeletion = undefined;
  }

  /**
   * Made a string because the numbers in the fresh list are converted the same way before they are
   * compared.
   */
  private getNumber = () => String(this.credential()[credentialFields[this.kind()].number]);

  /** Whether the lock had it; undefined after a failure, which the user has been told. */
  private async deleteFromLock(
    number: string,
    credential: DeletedCredential,
  ): Promise<boolean | undefined> {
    const lock = this.lock.record();
    // Yields either access data or a string with the reason why there is none. Nothing is tracked
    // yet, so these early exits need no cleanup.
    const access = await this.finder.find(lock.wd_id, { quiet: false, loader: true });
    if (typeof access === 'string') {
      // The other reasons have already been shown.
      if (access === 'none' || access === 'missing')
        this.say.alert('common.error', 'LockFrame.lockNotFound');
      if (access === 'phone') this.say.alert('common.error', 'NoPlugin.locks');
      return undefined;
    }
    // Stored first: the lock may delete it without a response.
    const unconfirmed = { ...credential, isUnconfirmed: true };
    this.pendingDeletion = await this.pending.track(lock, this.kind(), number, unconfirmed);
    return this.loader
      .during(this.checkAccess(this.onLock.remove(this.kind(), number, access)))
      .catch((error: Error) => {
        // A refusal means the lock did not delete it, so nothing is pending. After other errors it
        // may have, and the deletion stays tracked.
        if (isLockRefusal(error)) this.settleDeletion();
        if (error.message === busyCode) this.say.toast('FingerprintDetailsPage.lockBusy');
        else this.say.alert('common.error', ...describeRefusal(error.message));
        return undefined;
      });
  }
}
