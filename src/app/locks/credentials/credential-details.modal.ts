import { Component, computed, inject, input } from '@angular/core';
import { IonList } from '@ionic/angular/ion-list';
import { TranslatePipe } from '@ngx-translate/core';
import { LoaderService } from '../../core/dialogs/loader.service';
import { modalCloser } from '../../core/dialogs/modal-opener';
import { Say } from '../../core/dialogs/say.service';
import { TimePipe } from '../../core/language/times';
import { LockFinder } from '../../core/locks/lock-finder';
import { TT_API_INTENTS } from '../../core/locks/lock-intents';
import { ifGone } from '../../core/model/http-error';
import { oneRequest } from '../../core/pages/attempts';
import { DataService } from '../../core/rest/data.service';
import { ActionButton } from '../../ui/action-button';
import { Row } from '../../ui/row';
import { credentialFields, CredentialKind, ListedCredential, validityOf } from './credential';
import { credentialRemoval } from './credential-removal';
import { lateChange } from './late-change';
import { LockFrame } from '../frame/lock-frame';
import { refusal } from '../frame/lock-moment';
import { ShownLock } from '../frame/shown-lock';

/** How the cloud is told of a deletion: what it is to do, and what else it wants to know. */
const deletions = {
  fingerprint: { intent: TT_API_INTENTS.DELETE_FINGERPRINT, more: () => ({ deleteType: 1 }) },
  passcode: {
    intent: TT_API_INTENTS.DELETE_PASSCODE,
    more: (wasKnown: boolean) => ({ deleteType: wasKnown ? 1 : 2 }),
  },
  keycard: { intent: TT_API_INTENTS.DELETE_KEYCARD, more: () => ({}) },
};
const heads: Record<CredentialKind, string> = {
  fingerprint: 'FingerprintDetailsPage.fingerprintDetails',
  passcode: 'FingerprintDetailsPage.passcodeDetails',
  keycard: 'FingerprintDetailsPage.keycardDetails',
};
/** The lock's word for having no time. */
const noTime = '0x401';

/** One fingerprint, passcode or key card, which can be deleted from the lock and then from the cloud's list. */
@Component({
  selector: 'app-fingerprint-details',
  imports: [ActionButton, IonList, LockFrame, Row, TimePipe, TranslatePipe],
  template: `
    @let one = credential();
    @let head = heads[kind()] | translate;
    <locks-frame [title]="one.fingerprintName || head">
      @if (one.fingerprintName) {
        <div class="group-heading" aria-hidden="true">{{ head }}</div>
      }
      <ion-list [attr.aria-label]="head">
        @if (kind() === 'passcode') {
          <ui-row
            [label]="'FingerprintDetailsPage.passcode' | translate"
            [value]="one.keyboardPwd"
          />
          <ui-row
            [label]="'FingerprintDetailsPage.passcodeName' | translate"
            [value]="one.keyboardPwdName"
          />
        } @else {
          <ui-row
            [label]="'FingerprintDetailsPage.name' | translate"
            [value]="one.fingerprintName || one.cardName"
          />
        }
        <ui-row
          [label]="'FingerprintDetailsPage.validity' | translate"
          [value]="validity().text | translate"
        />
        @for (bound of validity().bounds; track $index) {
          <ui-row
            [label]="($first ? 'CredentialForm.from' : 'CredentialForm.to') | translate"
            [value]="bound | time: 'credentialBound'"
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
  protected readonly heads = heads;
  protected readonly validity = computed(() => validityOf(this.kind(), this.credential()));
  protected readonly deletion = oneRequest();
  private readonly close = modalCloser();
  private readonly ds = inject(DataService);
  private readonly finder = inject(LockFinder);
  private readonly remove = credentialRemoval();
  private readonly loader = inject(LoaderService);
  private readonly lock = inject(ShownLock);
  private readonly say = inject(Say);
  private readonly tellOthers = lateChange();

  protected deleteFP = () =>
    this.deletion.send(
      (ok, err) =>
        void this.deleteOnLock().then((wasKnown) =>
          wasKnown === undefined
            ? err()
            : this.ds.postTongTongApi(this.deletionOf(wasKnown), ok, err),
        ),
      () => {
        this.say.toast('FingerprintDetailsPage.fingerPrintDeleted');
        this.tellOthers();
        return this.close(0);
      },
      // Another phone was quicker.
      ifGone(() => this.close(0)),
    );

  /** Answers whether the lock knew it, or nothing when the lock still opens to it: then the user knows why. */
  private async deleteOnLock(): Promise<boolean | undefined> {
    const lock = await this.finder.find(this.lock.record().wd_id, { quiet: false, loader: true });
    if (typeof lock === 'string') {
      // What else there is has been said already.
      if (lock === 'none' || lock === 'missing')
        this.say.alert('common.error', 'LockFrame.lockNotFound');
      if (lock === 'phone') this.say.alert('common.error', 'NoPlugin.locks');
      return undefined;
    }
    const number = String(this.credential()[credentialFields[this.kind()].number]);
    return this.loader
      .during(this.remove(this.kind(), number, lock))
      .catch(({ message }: Error) => {
        if (message === noTime) this.say.toast('FingerprintDetailsPage.lockBusy');
        else this.say.alert('common.error', ...refusal(message));
        return undefined;
      });
  }

  private deletionOf(wasKnown: boolean) {
    const { intent, more } = deletions[this.kind()];
    const { id } = credentialFields[this.kind()];
    return {
      intent,
      home_id: this.lock.home,
      UDid: this.lock.record()._id,
      [id]: this.credential()[id],
      ...more(wasKnown),
    };
  }
}
