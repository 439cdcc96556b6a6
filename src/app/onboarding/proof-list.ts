import { Component, input } from '@angular/core';
import { IonIcon } from '@ionic/angular/ion-icon';
import { IonList } from '@ionic/angular/ion-list';
import { IonSpinner } from '@ionic/angular/ion-spinner';
import { TranslatePipe } from '@ngx-translate/core';
import { checkmark, checkmarkCircle, closeCircle, sync } from 'ionicons/icons';
import { Row } from '../ui/row';
import { SetupSign } from '../ui/setup-sign';
import { SetupView } from '../ui/setup-view';
import { proofs } from './proofs';

/** Which of the devices that joined the Wi-Fi have proved themselves. */
@Component({
  selector: 'onboarding-proof-list',
  imports: [IonIcon, IonList, IonSpinner, Row, SetupSign, SetupView, TranslatePipe],
  template: `
    @let devices = of().devices();
    @if (devices.length === 1) {
      @if (of().isOver()) {
        <ui-setup-view [heading]="'FlashModeTwoPage.doneOne' | translate">
          <ui-setup-sign drawing state="done" [icon]="icons.checkmark" />
        </ui-setup-view>
      } @else {
        <ui-setup-view
          [heading]="'FlashModeTwoPage.configuredOne' | translate"
          [text]="'FlashModeTwoPage.waitingOne' | translate"
        >
          <ui-setup-sign drawing [icon]="icons.sync" />
        </ui-setup-view>
      }
    } @else {
      <ui-setup-view
        [heading]="'FlashModeTwoPage.configured' | translate: { count: devices.length }"
        [text]="of().isOver() ? '' : ('FlashModeTwoPage.waiting' | translate)"
      >
        <ui-setup-sign drawing state="done" [icon]="icons.checkmark" />
      </ui-setup-view>
      <ion-list>
        @for (device of devices; track device.device_id) {
          <ui-row [label]="device.device_Type.alias_name" [description]="device.device_id">
            @if (device.configured) {
              <ion-icon
                slot="end"
                class="good"
                role="img"
                [icon]="icons.checkmarkCircle"
                [attr.aria-label]="'FlashModeTwoPage.isConfirmed' | translate"
              />
            } @else if (of().isOver()) {
              <ion-icon
                slot="end"
                class="bad"
                role="img"
                [icon]="icons.closeCircle"
                [attr.aria-label]="'FlashModeTwoPage.isSilent' | translate"
              />
            } @else {
              <ion-spinner
                slot="end"
                role="img"
                [attr.aria-label]="'FlashModeTwoPage.isWaiting' | translate"
              />
            }
          </ui-row>
        }
      </ion-list>
    }
  `,
  styles: `
    ion-list {
      margin-top: var(--space-6);
    }
    .good {
      color: var(--good);
    }
    .bad {
      color: var(--danger);
    }
  `,
})
export class ProofList {
  readonly of = input.required<ReturnType<typeof proofs>>();
  protected readonly icons = { checkmark, checkmarkCircle, closeCircle, sync };
}
