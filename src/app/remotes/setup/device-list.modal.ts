/*
 * Lists the given groups of devices and closes the modal with the one that is tapped. Groups
 * without devices are skipped, and a group without a room name gets a general heading. The row of
 * the current device has a check mark, and `aria-current` says the same to screen readers; on
 * other rows null removes that attribute. The text for no devices appears only if there are no
 * groups at all, so callers should drop empty groups, as `listBlasters` does.
 */
import { Component, input } from '@angular/core';
import { IonContent } from '@ionic/angular/ion-content';
import { IonIcon } from '@ionic/angular/ion-icon';
import { IonList } from '@ionic/angular/ion-list';
import { IonListHeader } from '@ionic/angular/ion-list-header';
import { TranslatePipe } from '@ngx-translate/core';
import { checkmark } from 'ionicons/icons';
import { modalCloser } from '../../core/dialogs/modal-opener';
import { ModalHeader } from '../../ui/modal-header';
import { Row } from '../../ui/row';
import { DeviceGroup } from './blasters';

/** Selects one of a home's devices. */
@Component({
  selector: 'page-device-list',
  imports: [IonContent, IonIcon, IonList, IonListHeader, ModalHeader, Row, TranslatePipe],
  template: `
    <ui-modal-header [title]="'DeviceListPage.title' | translate" />
    <ion-content class="narrow">
      @for (group of groups(); track $index) {
        @if (group.devices.length) {
          <ion-list>
            <ion-list-header>{{
              group.room_name || ('DeviceListPage.other' | translate)
            }}</ion-list-header>
            @for (device of group.devices; track $index) {
              @let isCurrent = device._id === current();
              <ui-row
                opens="action"
                [attr.aria-current]="isCurrent || null"
                [label]="device.device_name"
                (click)="close(device)"
              >
                @if (isCurrent) {
                  <ion-icon slot="end" aria-hidden="true" [icon]="checkmark" />
                }
              </ui-row>
            }
          </ion-list>
        }
      } @empty {
        <ion-list><ui-row lines="none" [label]="'DeviceListPage.noDevice' | translate" /></ion-list>
      }
    </ion-content>
  `,
  styles: `
    ion-icon {
      color: var(--good);
    }
  `,
})
export class DeviceListPage {
  /**
   * May be undefined, which the template's loop treats like an empty list.
   */
  readonly groups = input<DeviceGroup[]>();
  /** The record id of the current device. */
  readonly current = input<string>();
  /**
   * Receives the whole device, which `RemotesModals.chooseDevice` then returns to its caller.
   */
  protected readonly close = modalCloser();
  protected readonly checkmark = checkmark;
}
