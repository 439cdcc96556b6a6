import { Component, input } from '@angular/core';
import { IonList } from '@ionic/angular/ion-list';
import { TranslatePipe } from '@ngx-translate/core';
import { sync } from 'ionicons/icons';
import { deviceTypeName } from '../core/devices/device-type-name';
import { StatusIcon } from '../ui/setup/status-icon';
import { Row } from '../ui/row';
import { SetupIcon } from '../ui/setup/setup-icon';
import { SetupView } from '../ui/setup/setup-view';
import { confirmations } from './confirmations';

const texts = {
  busy: 'FlashModeTwoPage.isWaiting',
  done: 'FlashModeTwoPage.isConfirmed',
  failed: 'FlashModeTwoPage.isSilent',
};

/** Shows which of the joined devices have identified themselves. */
@Component({
  selector: 'onboarding-confirmation-list',
  imports: [IonList, StatusIcon, Row, SetupIcon, SetupView, TranslatePipe],
  template: `
    @let devices = confirmations().devices();
    @if (devices.length === 1) {
      @if (confirmations().isOver()) {
        <ui-setup-view illustration="done" [heading]="'FlashModeTwoPage.doneOne' | translate" />
      } @else {
        <ui-setup-view
          [heading]="'FlashModeTwoPage.configuredOne' | translate"
          [text]="'FlashModeTwoPage.waitingOne' | translate"
        >
          <ui-setup-icon drawing [icon]="icons.sync" />
        </ui-setup-view>
      }
    } @else {
      <ui-setup-view
        [illustration]="confirmations().isOver() ? 'done' : 'join'"
        [heading]="'FlashModeTwoPage.configured' | translate: { count: devices.length }"
        [text]="confirmations().isOver() ? '' : ('FlashModeTwoPage.waiting' | translate)"
      />
      <ion-list>
        @for (device of devices; track device.device_id) {
          <ui-row
            [label]="getTypeName(device.device_Type.alias_name) | translate"
            [description]="device.device_id"
          >
            @let outcome =
              device.configured ? 'done' : confirmations().isOver() ? 'failed' : 'busy';
            <ui-status-icon slot="end" [status]="outcome" [label]="texts[outcome] | translate" />
          </ui-row>
        }
      </ion-list>
    }
  `,
  styles: `
    ion-list {
      margin-top: var(--space-6);
    }
  `,
})
export class ConfirmationList {
  readonly confirmations = input.required<ReturnType<typeof confirmations>>();
  protected readonly getTypeName = deviceTypeName;
  protected readonly texts = texts;
  protected readonly icons = { sync };
}
