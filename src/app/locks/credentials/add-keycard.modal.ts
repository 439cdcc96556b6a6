/*
 * Takes a name and a validity period from a form, then lets the lock read a card over Bluetooth
 * and builds the request that records it. The shared enrolment supplies the frame's state and
 * calls back here twice: to get the card number from the lock, and to turn that number into the
 * request. Nothing is started while the draft has an error.
 */
import { Component, inject, signal } from '@angular/core';
import { TranslatePipe } from '@ngx-translate/core';
import { cardOutline } from 'ionicons/icons';
import { Say } from '../../core/dialogs/say.service';
import { BLEService } from '../../core/locks/ble.service';
import { TT_API_INTENTS } from '../../core/locks/lock-intents';
import { KeyCardReport } from '../../platform/lock-vendor-sdk/lock-vendor-sdk';
import { toPeriod, validateDraft, createDraft } from './credential';
import { CredentialForm } from './credential-form';
import { busyState, enrolment } from './enrolment';
import { LockFrame } from '../frame/lock-frame';

/** Adds a key card, which the user holds to the lock. */
@Component({
  selector: 'app-add-keycard',
  imports: [CredentialForm, LockFrame, TranslatePipe],
  template: `
    <locks-frame
      [title]="'AddKeycardPage.title' | translate"
      [icon]="icon"
      [state]="enrolment.state()"
      nextLabel="common.next"
      (next)="formDone()"
    >
      <locks-credential-form kind="keycard" [(draft)]="draft" />
      <img
        drawing
        class="drawing"
        src="assets/img/setup/card.svg"
        width="280"
        height="187"
        alt=""
      />
    </locks-frame>
  `,
})
export class AddKeycardPage {
  protected readonly enrolment = enrolment();
  protected readonly icon = cardOutline;
  private readonly ble = inject(BLEService);
  /**
   * The draft below is named with its help, so this field has to be initialised first.
   */
  private readonly say = inject(Say);
  protected readonly draft = signal(createDraft(this.say.translate('AddKeycardPage.name')));

  protected formDone() {
    const draft = this.draft();
    // A missing name is told apart from the other errors, which are looked for only when a name is
    // there.
    const error = draft.name ? validateDraft(draft) : 'AddKeycardPage.keycardNameErr';
    if (error) return this.say.alert('common.error', error);
    // Both the lock and the request use these dates, so the two cannot disagree about the period.
    const [startDate, endDate] = toPeriod(draft);
    void this.enrolment.enrol(
      { kind: 'keycard' },
      {
        searching: busyState('LockFrame.connecting'),
        prompting: busyState('AddKeycardPage.tapTheCard', true),
        saving: busyState('LockFrame.saving'),
        doneText: 'AddKeycardPage.done',
        enrol: ({ lockData, lockMac }, onPrompt) =>
          new Promise((resolve, reject) => {
            // "entered" means that the lock is ready for the card, so the prompt appears only
            // then. "collected" brings the card number and ends the wait; whatever other status
            // comes is treated as an error.
            const onReport = (report: KeyCardReport) => {
              if (report.status === 'entered') onPrompt();
              else if (report.status === 'collected') resolve(report.cardNum);
              else reject(new Error(report.error));
            };
            // The call's own success does not end the wait, a report does. Its failure must be
            // passed on, or the promise could stay open for good.
            this.ble
              .tongTongAddKeyCard(startDate, endDate, lockData, lockMac, onReport)
              .catch(reject);
          }),
        toAddRequest: (cardNumber) => ({
          intent: TT_API_INTENTS.ADD_KEYCARD,
          cardNumber,
          cardName: draft.name,
          startDate,
          endDate,
          addType: 1,
        }),
      },
    );
  }
}
