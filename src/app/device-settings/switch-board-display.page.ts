import { Component, computed, inject } from '@angular/core';
import { IonButton } from '@ionic/angular/ion-button';
import { IonContent } from '@ionic/angular/ion-content';
import { IonList } from '@ionic/angular/ion-list';
import { IonListHeader } from '@ionic/angular/ion-list-header';
import { IonSpinner } from '@ionic/angular/ion-spinner';
import { TranslatePipe } from '@ngx-translate/core';
import { trashOutline } from 'ionicons/icons';
import { confirmDialog } from '../core/dialogs/confirm-dialog';
import { deviceName } from '../core/utils/devices';
import { exclusiveAction } from '../core/pages/exclusive-request';
import { PageHeader } from '../ui/page-header';
import { Row } from '../ui/row';
import { DeviceMenu } from './device-menu';
import { DeviceRemoval } from './device-removal';
import { DeviceDetailsState } from './device-details-state';

/** Shows a device's details and its settings menu, and deletes the device. */
@Component({
  selector: 'page-switch-board-display',
  imports: [
    IonButton,
    IonContent,
    IonList,
    IonListHeader,
    IonSpinner,
    PageHeader,
    Row,
    TranslatePipe,
  ],
  providers: [DeviceMenu, DeviceDetailsState],
  template: `
    <ui-page-header [title]="name()">
      <ion-button class="text" (click)="menu.edit()">{{ 'common.edit' | translate }}</ion-button>
    </ui-page-header>
    <ion-content>
      @if (state.device()) {
        <ion-list>
          <ion-list-header>{{ 'SwitchBoardDisplayPage.details' | translate }}</ion-list-header>
          @for (row of state.details(); track row.label) {
            <ui-row [label]="row.label | translate" [value]="row.value">
              @if (row.value === undefined) {
                <ion-spinner
                  slot="end"
                  name="dots"
                  [attr.aria-label]="'common.loading' | translate"
                />
              }
            </ui-row>
          }
        </ion-list>
        <ion-list>
          @for (entry of menu.entries(); track entry.name) {
            <ui-row
              opens="page"
              [icon]="entry.icon"
              [label]="entry.name | translate"
              [description]="entry.description | translate"
              (click)="menu.choose(entry)"
            />
          }
        </ion-list>
        <ion-list>
          <ui-row
            opens="action"
            kind="danger"
            [icon]="trashOutline"
            [label]="'SwitchBoardDisplayPage.delete' | translate"
            (click)="deleteSwitchBoard()"
          />
        </ion-list>
      }
    </ion-content>
  `,
})
export class SwitchBoardDisplayPage {
  protected readonly trashOutline = trashOutline;
  protected readonly state = inject(DeviceDetailsState);
  protected readonly menu = inject(DeviceMenu);
  private readonly confirm = confirmDialog();
  private readonly removal = inject(DeviceRemoval);

  protected readonly name = computed(() => {
    const device = this.state.device();
    return device ? deviceName(device) : '';
  });

  protected async deleteSwitchBoard() {
    const question = {
      head: 'common.areYouSure',
      text: 'SwitchBoardDisplayPage.deleteText',
      ok: 'common.delete',
    };
    if (await this.confirm(question)) await this.remove();
  }

  /** The page closes by itself when the device is deleted. */
  private readonly remove = exclusiveAction(async () => {
    const device = this.state.device();
    if (device) await this.removal.remove(device);
  });
}
