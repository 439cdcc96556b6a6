/*
 * Loads the devices that have a firmware update, shows them by room and posts an approval for each
 * one the user ticks. The loaded list is never edited: two sets of record ids, for ticked and for
 * approved devices, are laid over it, and the devices still to be sent are computed from all of
 * these and the running requests. A check started by the user clears both sets and loads in the
 * foreground, while other loads use the background variant of the data service.
 */
import { Component, computed, inject, signal } from '@angular/core';
import { IonCheckbox } from '@ionic/angular/ion-checkbox';
import { IonContent } from '@ionic/angular/ion-content';
import { IonItem } from '@ionic/angular/ion-item';
import { IonList } from '@ionic/angular/ion-list';
import { IonListHeader } from '@ionic/angular/ion-list-header';
import { TranslatePipe } from '@ngx-translate/core';
import { deviceName } from '../core/utils/devices';
import { filterWithId } from '../core/utils/record-ids';
import { toggleInSet } from '../core/utils/values';
import { HomeRecords } from '../core/homes/home-records';
import { RoomsDeviceList, UserDevice } from '../core/model/device';
import { exclusiveActionPerId } from '../core/pages/exclusive-request';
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

/** Lists devices with a firmware update, which is installed when the user approves it. */
@Component({
  selector: 'page-updates',
  imports: [
    ActionButton,
    DataStatusRow,
    IonCheckbox,
    IonContent,
    IonItem,
    IonList,
    IonListHeader,
    PageHeader,
    Row,
    StatusIcon,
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
              approve.busy().has(id) ? 'busy' : approvedIds().has(id) ? 'done' : undefined;
            <ion-item>
              <ion-checkbox
                labelPlacement="end"
                justify="start"
                [checked]="selectedIds().has(id)"
                [disabled]="!!approval"
                (ionChange)="select(id, $event.detail.checked)"
                >{{ nameOf(device) }}</ion-checkbox
              >
              <span slot="end">{{ device.firmware_update?.target?.version }}</span>
              @if (approval) {
                <ui-status-icon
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
            <ui-data-status-row
              [data]="updateList"
              [itemCount]="0"
              [emptyText]="'UpdatesPage.none' | translate"
            />
          }
        </ion-list>
      }
      @if (updateList.value()) {
        <ui-action-button
          [label]="'UpdatesPage.update' | translate"
          [disabled]="!devicesToUpdate().length"
          (click)="updateFirmware()"
        />
      } @else if (updateList.status() === 'failed') {
        <ion-list><ui-data-status-row [data]="updateList" /></ion-list>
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
  /**
   * The request function below reads this flag when it runs. It is true just for the duration of
   * the load() call in checkForUpdates, so it works as long as load() calls that function before
   * it returns.
   */
  private isUserRequest = false;
  protected readonly updateList = cloudData<RoomsDeviceList>((ok, err) => {
    // The home is read at the time of each request, so a load after a change of home asks for the
    // current one.
    const ds = this.isUserRequest ? this.ds : this.ds.background;
    ds.getDeviceFirmwareUpdates(this.records.home(), ok, err);
  });
  /** Devices without a room come last. If there are no updates at all, their group says so. */
  protected readonly firmwareDevices = computed(() => {
    // Without a list there are no groups at all, and the template shows the failure row instead if
    // the load failed.
    const list = this.updateList.value();
    if (!list) return [];
    const rooms = filterWithId(list.rooms, 'room_id')
      .map(({ room_name, devices }) => ({ room_name, devices: filterWithId(devices, 'wd_id') }))
      .filter(({ devices }) => devices.length);
    // The devices without a room form a group of the same shape, so the template and
    // devicesToUpdate need no special case for them.
    const others = { room_name: '', devices: filterWithId(list.other_devices, 'wd_id') };
    // Two rooms with 2 and 0 devices and no others give one group. With no devices anywhere, the
    // result is one group without devices, and its empty list makes the template show the status
    // row.
    return others.devices.length || !rooms.length ? [...rooms, others] : rooms;
  });
  /** Ids of device records. */
  protected readonly selectedIds = signal<ReadonlySet<string>>(new Set());
  /**
   * Holds the devices whose approval the cloud accepted; their checkbox is disabled and shows a
   * done icon. A reload keeps these ids, and checkForUpdates clears them.
   */
  protected readonly approvedIds = signal<ReadonlySet<string>>(new Set());
  /** Without devices whose update was already approved. */
  protected readonly devicesToUpdate = computed(() =>
    this.firmwareDevices()
      .flatMap(({ devices }) => devices)
      .filter(({ _id: id }) => {
        // The tick stays after an approval, so sent devices have to be left out here. With a, b
        // and c ticked, a approved and b still busy, only c is sent.
        const isSent = this.approve.busy().has(id) || this.approvedIds().has(id);
        return this.selectedIds().has(id) && !isSent;
      }),
  );

  constructor() {
    onAppEvent('__entered_home', () => this.updateList.reset());
    onRefreshDue(() => this.reload());
  }

  protected checkForUpdates() {
    // Both sets are emptied before the load, so a device that is still listed afterwards can be
    // ticked and approved again.
    this.approvedIds.set(new Set());
    this.selectedIds.set(new Set());
    this.isUserRequest = true;
    this.updateList.load();
    this.isUserRequest = false;
  }

  private reload() {
    // A refresh renews a list that is already there, but does not start a first load.
    if (this.updateList.value()) this.updateList.load();
  }

  protected select = (id: string, isSelected: boolean) =>
    this.selectedIds.update((ids) => toggleInSet(ids, id, isSelected));

  protected updateFirmware() {
    // The loop runs over the array computed before the first approval. Each call changes which ids
    // are busy, and so the computed value, but not this array. The requests run side by side, and
    // one failure does not stop the others.
    for (const device of this.devicesToUpdate()) void this.approve(device._id, device);
  }

  protected readonly approve = exclusiveActionPerId(async (id, device: UserDevice) => {
    const { wd_id, device_info, firmware_update: active_update } = device;
    // The device's own id is preferred, and wd_id takes its place when the device info has none.
    const body = { active_update, device_id: device_info?.device_id ?? wd_id, wd_id };
    const failure = await failureOf((ok, err) => this.ds.postDevicePolicy(body, ok, err));
    // A failed device is not added, so it stays ticked and its checkbox becomes usable again for
    // another try.
    if (!failure) this.approvedIds.update((ids) => toggleInSet(ids, id, true));
    // Another phone was faster: the device is deleted or already has its update. The user was told.
    if (failure?.status === 404 || failure?.status === 409) this.reload();
  });
}
