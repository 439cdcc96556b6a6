import { Component, computed, inject, signal } from '@angular/core';
import { IonCheckbox } from '@ionic/angular/ion-checkbox';
import { IonContent } from '@ionic/angular/ion-content';
import { IonItem } from '@ionic/angular/ion-item';
import { IonList } from '@ionic/angular/ion-list';
import { IonListHeader } from '@ionic/angular/ion-list-header';
import { TranslatePipe } from '@ngx-translate/core';
import { withId } from '../core/help/own-id';
import { RoomsDeviceList, UserDevice } from '../core/model/device';
import { reading } from '../core/pages/reading';
import { whileAlive } from '../core/pages/while-shown';
import { DataService } from '../core/rest/data.service';
import { LocalService } from '../core/storage/local.service';
import { ActionButton } from '../ui/action-button';
import { OutcomeSign } from '../ui/setup/outcome-sign';
import { PageHeader } from '../ui/page-header';
import { ReadingRow } from '../ui/reading-row';
import { Row } from '../ui/row';

/** A device with a newer firmware, and whether the user has approved that. */
class Update {
  readonly isChosen = signal(false);
  readonly approval = signal<'busy' | 'done' | undefined>(undefined);
  constructor(readonly device: UserDevice) {}
}

const updatesFor = (devices: UserDevice[] | undefined) =>
  withId(devices, 'wd_id').map((device) => new Update(device));

/** Which devices have a newer firmware waiting; the cloud and the device update when the user approves. */
@Component({
  selector: 'page-updates',
  imports: [
    ActionButton,
    IonCheckbox,
    IonContent,
    IonItem,
    IonList,
    IonListHeader,
    OutcomeSign,
    PageHeader,
    ReadingRow,
    Row,
    TranslatePipe,
  ],
  template: `
    <ui-page-header [title]="'UpdatesPage.title' | translate" backTo="/app/settings" />
    <ion-content>
      <ion-list>
        <ion-list-header>{{ 'UpdatesPage.title' | translate }}</ion-list-header>
        <ui-row
          opens="page"
          [label]="'UpdatesPage.firmware' | translate"
          (click)="checkForUpdates()"
        />
      </ion-list>
      @for (group of firmwareDevices(); track $index) {
        <ion-list>
          <ion-list-header>
            {{ group.room_name || ('UpdatesPage.other' | translate) }}
          </ion-list-header>
          @for (update of group.updates; track update.device.wd_id) {
            @let approval = update.approval();
            <ion-item>
              <ion-checkbox
                labelPlacement="end"
                justify="start"
                [checked]="update.isChosen()"
                [disabled]="!!approval"
                (ionChange)="update.isChosen.set($event.detail.checked)"
                >{{ update.device.device_name }}</ion-checkbox
              >
              <span slot="end">{{ update.device.firmware_update?.target?.version }}</span>
              @if (approval) {
                <ui-outcome-sign
                  slot="end"
                  [of]="approval"
                  [label]="
                    (approval === 'busy' ? 'UpdatesPage.approving' : 'UpdatesPage.approved')
                      | translate
                  "
                />
              }
            </ion-item>
          }
          @if (!group.updates.length) {
            <ui-reading-row [of]="list" [count]="0" [empty]="'UpdatesPage.none' | translate" />
          }
        </ion-list>
      }
      @if (list.value()) {
        <ui-action-button
          [label]="'UpdatesPage.update' | translate"
          [disabled]="!chosen().length"
          (click)="updateFirmware()"
        />
      } @else if (list.state() === 'failed') {
        <ion-list><ui-reading-row [of]="list" /></ion-list>
      }
    </ion-content>
  `,
  styles: `
    span {
      color: var(--text-quiet);
    }
  `,
})
export class UpdatesPage {
  private readonly ds = inject(DataService);
  private readonly local = inject(LocalService);
  protected readonly list = reading<RoomsDeviceList>((ok, err) =>
    this.ds.getDeviceFirmwareUpdates(this.local.getCurrentHome() ?? '', ok, err),
  );
  /** Devices without a room come last; where nothing waits at all, their heading says so. */
  protected readonly firmwareDevices = computed(() => {
    const list = this.list.value();
    if (!list) return [];
    const rooms = withId(list.rooms, 'room_id')
      .map(({ room_name, devices }) => ({ room_name, updates: updatesFor(devices) }))
      .filter(({ updates }) => updates.length);
    const others = { room_name: '', updates: updatesFor(list.other_devices) };
    return others.updates.length || !rooms.length ? [...rooms, others] : rooms;
  });
  /** What was approved already is not sent again. */
  protected readonly chosen = computed(() =>
    this.firmwareDevices()
      .flatMap(({ updates }) => updates)
      .filter((update) => update.isChosen() && !update.approval()),
  );

  constructor() {
    whileAlive('__entered_home', () => this.list.forget());
  }

  protected checkForUpdates = () => this.list.load();

  protected updateFirmware() {
    for (const { device, approval } of this.chosen()) {
      const { wd_id, device_info, firmware_update: active_update } = device;
      approval.set('busy');
      this.ds.postDevicePolicy(
        { active_update, device_id: device_info?.device_id ?? wd_id, wd_id },
        () => approval.set('done'),
        (failure) => {
          approval.set(undefined);
          console.info('A firmware was not approved', failure);
        },
      );
    }
  }
}
