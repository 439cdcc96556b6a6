import { Component, inject, signal } from '@angular/core';
import { TranslatePipe } from '@ngx-translate/core';
import { cardOutline } from 'ionicons/icons';
import { Say } from '../../core/dialogs/say.service';
import { BLEService } from '../../core/locks/ble.service';
import { TT_API_INTENTS } from '../../core/locks/lock-intents';
import { KeyCardReport } from '../../platform/lock-platform/lock-platform';
import { boundsOf, faultIn, newPlan } from './credential';
import { CredentialForm } from './credential-form';
import { busy, enrolment } from './enrolment';
import { LockFrame } from '../frame/lock-frame';

/** Has a lock learn a card, which is held to it. */
@Component({
  selector: 'app-add-keycard',
  imports: [CredentialForm, LockFrame, TranslatePipe],
  template: `
    <locks-frame
      [title]="'AddKeycardPage.title' | translate"
      [icon]="icon"
      [moment]="enrolment.moment()"
      next="common.next"
      (goOn)="formDone()"
    >
      <locks-credential-form kind="keycard" [(plan)]="plan" />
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
  private readonly say = inject(Say);
  protected readonly plan = signal(newPlan(this.say.text('AddKeycardPage.name')));

  protected formDone() {
    const plan = this.plan();
    const fault = plan.name ? faultIn(plan) : 'AddKeycardPage.keycardNameErr';
    if (fault) return this.say.alert('common.error', fault);
    const [startDate, endDate] = boundsOf(plan);
    void this.enrolment.begin({
      kind: 'keycard',
      finds: busy('LockFrame.connecting'),
      asks: busy('AddKeycardPage.tapTheCard', true),
      saves: busy('LockFrame.saving'),
      done: 'AddKeycardPage.done',
      enrol: ({ lockData, lockMac }, goesOn) =>
        new Promise((taken, refused) => {
          const hear = (report: KeyCardReport) => {
            if (report.status === 'entered') goesOn();
            else if (report.status === 'collected') taken(report.cardNum);
            else refused(new Error(report.error));
          };
          this.ble.tongTongAddKeyCard(startDate, endDate, lockData, lockMac, hear).catch(refused);
        }),
      listing: (cardNumber) => ({
        intent: TT_API_INTENTS.ADD_KEYCARD,
        cardNumber,
        cardName: plan.name,
        startDate,
        endDate,
        addType: 1,
      }),
    });
  }
}
