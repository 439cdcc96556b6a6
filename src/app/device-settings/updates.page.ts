import { Component, computed, inject, signal } from '@angular/core';
import { IonCheckbox } from '@ionic/angular/ion-checkbox';
import { IonContent } from '@ionic/angular/ion-content';
import { IonItem } from '@ionic/angular/ion-item';
import { IonList } from '@ionic/angular/ion-list';
import { IonListHeader } from '@ionic/angular/ion-list-header';
import { TranslatePipe } from '@ngx-translate/core';
import { deviceName } from '../core/utils/devices';
import { withId } from '../core/utils/record-ids';
import { toggled } from '../core/utils/values';
import { HomeRecords } from '../core/homes/home-records';
import { RoomsDeviceList, UserDevice } from '../core/model/device';
import { exclusiveActionPerId } from '../core/pages/attempts';
import { cloudData } from '../core/pages/cloud-data';
import { onRefreshDue } from '../core/pages/refresh';
import { onAppEvent } from '../core/pages/on-app-event';
import { DataService } from '../core/rest/data.service';
import { failureOf } from '../core/requests';
import { ActionButton } from '../ui/action-button';
import { StatusIcon } from '../ui/setup/status-icon';
import { PageHeader } from '../ui/page-header';
import { DataStatusRow } from '../ui/data-status-row';
import { Row } from '../ui/row';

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
    StatusIcon,
    PageHeader,
    DataStatusRow,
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
          @for (device of group.devices; track device._id) {
            @let id = device._id;
            @let approval =
              approve.busy().has(id) ? 'busy' : approved().has(id) ? 'done' : undefined;
            <ion-item>
              <ion-checkbox
                labelPlacement="end"
                justify="start"
                [checked]="ticked().has(id)"
                [disabled]="!!approval"
                (ionChange)="tick(id, $event.detail.checked)"
                >{{ nameOf(device) }}</ion-checkbox
              >
              <span slot="end">{{ device.firmware_update?.target?.version }}</span>
              @if (approval) {
                <ui-outcome-sign
                  slot="end"
                  [status]="approval"
                  [label]="
                    (approval === 'busy' ? 'UpdatesPage.approving' : 'UpdatesPage.approved')
                      | translate
                  "
                />
              }
            </ion-item>
          }
          @if (!group.devices.length) {
            <ui-reading-row
              [data]="list"
              [itemCount]="0"
              [emptyText]="'UpdatesPage.none' | translate"
            />
          }
        </ion-list>
      }
      @if (list.value()) {
        <ui-action-button
          [label]="'UpdatesPage.update' | translate"
          [disabled]="!chosen().length"
          (click)="updateFirmware()"
        />
      } @else if (list.status() === 'failed') {
        <ion-list><ui-reading-row [data]="list" /></ion-list>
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
  private readonly records = inject(HomeRecords);
  protected readonly nameOf = deviceName;
  private isAsked = false;
  protected readonly list = cloudData<RoomsDeviceList>((ok, err) => {
    const ds = this.isAsked ? this.ds : this.ds.background;
    ds.getDeviceFirmwareUpdates(this.records.home(), ok, err);
  });
  /** Devices without a room come last; where nothing waits at all, their heading says so. */
  protected readonly firmwareDevices = computed(() => {
    const list = this.list.value();
    if (!list) return [];
    const rooms = withId(list.rooms, 'room_id')
      .map(({ room_name, devices }) => ({ room_name, devices: withId(devices, 'wd_id') }))
      .filter(({ devices }) => devices.length);
    const others = { room_name: '', devices: withId(list.other_devices, 'wd_id') };
    return others.devices.length || !rooms.length ? [...rooms, others] : rooms;
  });
  /** Ids of devices' records. */
  protected readonly ticked = signal<ReadonlySet<string>>(new Set());
  protected readonly approved = signal<ReadonlySet<string>>(new Set());
  /** What was approved already is not sent again. */
  protected readonly chosen = computed(() =>
    this.firmwareDevices()
      .flatMap(({ devices }) => devices)
      .filter(({ _id: id }) => {
        const isSent = this.approve.busy().has(id) || this.approved().has(id);
        return this.ticked().has(id) && !isSent;
      }),
  );

  constructor() {
    onAppEvent('__entered_home', () => this.list.reset());
    onRefreshDue(() => this.renew());
  }

  protected checkForUpdates() {
    this.approved.set(new Set());
    this.ticked.set(new Set());
    this.isAsked = true;
    this.list.load();
    this.isAsked = false;
  }

  private renew() {
    if (this.list.value()) this.list.load();
  }

  protected tick = (id: string, isTicked: boolean) =>
    this.ticked.update((ids) => toggled(ids, id, isTicked));

  protected updateFirmware() {
    for (const device of this.chosen()) void this.approve(device._id, device);
  }

  protected readonly approve = exclusiveActionPerId(async (id, device: UserDevice) => {
    const { wd_id, device_info, firmware_update: active_update } = device;
    const body = { active_update, device_id: device_info?.device_id ?? wd_id, wd_id };
    const failure = await failureOf((ok, err) => this.ds.postDevicePolicy(body, ok, err));
    if (!failure) this.approved.update((ids) => toggled(ids, id, true));
    // Somebody else was quicker, as the user reads now: the device is gone, or has its update.
    if (failure?.status === 404 || failure?.status === 409) this.renew();
  });
}
