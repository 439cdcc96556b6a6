import { Component, inject, signal } from '@angular/core';
import { TranslatePipe } from '@ngx-translate/core';
import { fingerPrintOutline } from 'ionicons/icons';
import { Say } from '../../core/dialogs/say.service';
import { BLEService } from '../../core/locks/ble.service';
import { TT_API_INTENTS } from '../../core/locks/lock-intents';
import { FingerprintReport } from '../../platform/lock-platform/lock-platform';
import { boundsOf, faultIn, newPlan } from './credential';
import { CredentialForm } from './credential-form';
import { busy, enrolment } from './enrolment';
import { FingerprintFigure } from './fingerprint-figure';
import { LockFrame } from '../frame/lock-frame';

/** Has a lock learn a finger, which is laid on its sensor several times. */
@Component({
  selector: 'app-add-fingerprint',
  imports: [CredentialForm, FingerprintFigure, LockFrame, TranslatePipe],
  template: `
    <locks-frame
      [title]="'AddFingerprintPage.title' | translate"
      [icon]="icon"
      [moment]="enrolment.moment()"
      next="common.next"
      done="LockFrame.goBack"
      (goOn)="formDone()"
    >
      <locks-credential-form kind="fingerprint" [(plan)]="plan" />
      <locks-fingerprint-figure drawing [share]="share()" />
    </locks-frame>
  `,
})
export class AddFingerprintPage {
  protected readonly enrolment = enrolment();
  protected readonly icon = fingerPrintOutline;
  /** How much of the finger the lock knows. */
  protected readonly share = signal(0);
  private readonly ble = inject(BLEService);
  private readonly say = inject(Say);
  protected readonly plan = signal(newPlan(this.say.text('AddFingerprintPage.name')));

  protected formDone() {
    const plan = this.plan();
    const fault = plan.name ? faultIn(plan) : 'AddFingerprintPage.fingerprintNameErr';
    if (fault) return this.say.alert('common.error', fault);
    const [startDate, endDate] = boundsOf(plan);
    void this.enrolment.begin({
      kind: 'fingerprint',
      finds: busy('LockFrame.connecting'),
      asks: busy('AddFingerprintPage.startTapping', true),
      saves: busy('LockFrame.saving', true),
      done: 'LockFrame.done',
      enrol: ({ lockData, lockMac }, goesOn) =>
        new Promise((taken, refused) => {
          let touches = 4;
          const hear = (report: FingerprintReport) => {
            switch (report.status) {
              case 'add':
                touches = report.totalCount;
                this.share.set(0);
                return goesOn();
              case 'error':
                return refused(new Error(report.error));
              case 'collected':
                goesOn();
                break;
              case 'finished':
                taken(report.fingerprintNumber);
            }
            this.share.set(report.currentCount / touches);
          };
          this.ble
            .tongTongAddFingerprint(startDate, endDate, lockData, lockMac, hear)
            .catch(refused);
        }),
      listing: (fingerprintNumber) => ({
        intent: TT_API_INTENTS.ADD_FINGERPRINT,
        fingerprintNumber,
        fingerprintName: plan.name,
        startDate,
        endDate,
      }),
    });
  }
}
