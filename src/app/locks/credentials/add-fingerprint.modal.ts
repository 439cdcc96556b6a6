/*
 * Takes a name and a validity period from a form, then has the lock read a finger over Bluetooth
 * and builds the request that records the result. The shared enrolment drives the frame's state;
 * this component supplies the texts and two callbacks. One turns the lock's stream of reports into
 * a promise of the fingerprint number, the other puts that number into the request. The reports
 * also move the progress drawing.
 */
import { Component, inject, signal } from '@angular/core';
import { TranslatePipe } from '@ngx-translate/core';
import { fingerPrintOutline } from 'ionicons/icons';
import { Say } from '../../core/dialogs/say.service';
import { BLEService } from '../../core/locks/ble.service';
import { TT_API_INTENTS } from '../../core/locks/lock-intents';
import { FingerprintReport } from '../../platform/lock-vendor-sdk/lock-vendor-sdk';
import { toPeriod, validateDraft, createDraft } from './credential';
import { CredentialForm } from './credential-form';
import { busyState, enrolment } from './enrolment';
import { FingerprintProgress } from './fingerprint-progress';
import { LockFrame } from '../frame/lock-frame';

/** Adds a fingerprint to a lock, whose sensor reads the finger several times. */
@Component({
  selector: 'app-add-fingerprint',
  imports: [CredentialForm, FingerprintProgress, LockFrame, TranslatePipe],
  template: `
    <locks-frame
      [title]="'AddFingerprintPage.title' | translate"
      [icon]="icon"
      [state]="enrolment.state()"
      nextLabel="common.next"
      closeLabel="LockFrame.goBack"
      (next)="formDone()"
    >
      <locks-credential-form kind="fingerprint" [(draft)]="draft" />
      <locks-fingerprint-progress drawing [progress]="progress()" />
    </locks-frame>
  `,
})
export class AddFingerprintPage {
  protected readonly enrolment = enrolment();
  protected readonly icon = fingerPrintOutline;
  /** Share of the fingerprint that has been read, from 0 to 1. */
  protected readonly progress = signal(0);
  private readonly ble = inject(BLEService);
  /**
   * Must stand above the draft, whose initial name is translated with it while the fields are
   * being set up.
   */
  private readonly say = inject(Say);
  protected readonly draft = signal(createDraft(this.say.translate('AddFingerprintPage.name')));

  protected formDone() {
    const draft = this.draft();
    // An empty name gets a message of its own; the other checks run only once there is a name.
    const error = draft.name ? validateDraft(draft) : 'AddFingerprintPage.fingerprintNameErr';
    if (error) return this.say.alert('common.error', error);
    // Worked out once, so that the lock and the request get the same period.
    const [startDate, endDate] = toPeriod(draft);
    void this.enrolment.enrol(
      { kind: 'fingerprint' },
      {
        searching: busyState('LockFrame.connecting'),
        prompting: busyState('AddFingerprintPage.startTapping', true),
        saving: busyState('LockFrame.saving', true),
        doneText: 'LockFrame.done',
        enrol: ({ lockData, lockMac }, onPrompt) =>
          new Promise((resolve, reject) => {
            // Stands in until the "add" report brings the lock's own count.
            let totalTouches = 4;
            // "add" starts the count and asks for the finger, and "collected" asks for it again.
            // "collected" and "finished" go on to the progress below the switch: with 5 touches,
            // the second report gives 2 / 5 = 0.4. "add" and "error" return before that.
            const onReport = (report: FingerprintReport) => {
              switch (report.status) {
                case 'add':
                  totalTouches = report.totalCount;
                  this.progress.set(0);
                  return onPrompt();
                case 'error':
                  return reject(new Error(report.error));
                case 'collected':
                  onPrompt();
                  break;
                case 'finished':
                  resolve(report.fingerprintNumber);
              }
              this.progress.set(report.currentCount / totalTouches);
            };
            // The promise is fulfilled only by a "finished" report, not by this call's own result.
            // If the call itself fails, no report need come, so its rejection is passed on too.
            this.ble
              .tongTongAddFingerprint(startDate, endDate, lockData, lockMac, onReport)
              .catch(reject);
          }),
        toAddRequest: (fingerprintNumber) => ({
          intent: TT_API_INTENTS.ADD_FINGERPRINT,
          fingerprintNumber,
          fingerprintName: draft.name,
          startDate,
          endDate,
        }),
      },
    );
  }
}
