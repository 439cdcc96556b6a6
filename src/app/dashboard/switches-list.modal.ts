/*
 * Lists switches in one of two ways, depending on the mode. Without a mode, the home's device list
 * is flattened into options, rendered in portions, grouped by room and shown with checkboxes that
 * add or remove dashboard shortcuts. In mode "switch_edit" the switches passed in are listed with
 * a button that hides or shows each one after a confirmation. Both ways work on the same home
 * records, so a switch hidden in one is left out of the options of the other once the records
 * change.
 */
import { Component, computed, inject, input } from '@angular/core';
import { IonButton } from '@ionic/angular/ion-button';
import { IonCheckbox } from '@ionic/angular/ion-checkbox';
import { IonContent } from '@ionic/angular/ion-content';
import { IonItem } from '@ionic/angular/ion-item';
import { IonList } from '@ionic/angular/ion-list';
import { IonListHeader } from '@ionic/angular/ion-list-header';
import { TranslatePipe } from '@ngx-translate/core';
import { confirmAndSend } from '../core/dialogs/confirm-dialog';
import { getSwitchesListFromRoomFormat, outputName } from '../core/utils/devices';
import { stripCachePrefix } from '../core/utils/record-ids';
import { homeRecords } from '../core/homes/home-records';
import { SwitchAppliance, UserDevice } from '../core/model/device';
import { CloudData } from '../core/pages/cloud-data';
import { DataService } from '../core/rest/data.service';
import { ListEnd, scrollRows } from '../ui/scroll-rows';
import { ModalHeader } from '../ui/modal-header';
import { DataStatusRow } from '../ui/data-status-row';
import { shortcutCheckboxes } from './shortcut-checkboxes';
import { Shortcuts, SwitchShortcut } from './shortcuts';

/**
 * A switch together with its device and room, because the shortcut built in toOption needs the ids
 * of all three.
 */
interface SwitchOption {
  room: ReturnType<typeof getSwitchesListFromRoomFormat>[0];
  device: UserDevice;
  record: SwitchAppliance;
}

/**
 * Lets the user choose which switches the dashboard shows or, in mode "switch_edit", hide switches
 * of a device.
 */
@Component({
  selector: 'page-switches-list',
  imports: [
    DataStatusRow,
    IonButton,
    IonCheckbox,
    IonContent,
    IonItem,
    IonList,
    IonListHeader,
    ListEnd,
    ModalHeader,
    TranslatePipe,
  ],
  template: `
    <ui-modal-header [title]="'SwitchesListPage.title' | translate" />
    <ion-content class="narrow">
      @if (mode() === 'switch_edit') {
        <ion-list>
          <ion-list-header>{{ 'SwitchesListPage.hideShow' | translate }}</ion-list-header>
          @for (record of deviceSwitches(); track record._id) {
            @let hidden = isHidden(record);
            <ion-item>
              {{ nameOf(record) }}
              <ion-button
                slot="end"
                color="light"
                size="default"
                (click)="hideSwitch(record, hidden)"
              >
                {{ (hidden ? 'SwitchesListPage.show' : 'SwitchesListPage.hide') | translate }}
              </ion-button>
            </ion-item>
          }
        </ion-list>
      } @else {
        <p class="quiet">{{ 'SwitchesListPage.select' | translate }}</p>
        @for (group of groups(); track group.room.room_id) {
          <ion-list>
            <ion-list-header>
              {{ group.room.room_name || ('SwitchesListPage.otherSwitch' | translate) }}
            </ion-list-header>
            @for (output of group.outputs; track output.record._id) {
              <ion-item>
                <ion-checkbox
                  [checked]="checkboxes.isShortcut(output.record._id)"
                  [disabled]="checkboxes.busy().has(output.record._id)"
                  (ionChange)="checkboxes.change($event, toOption(output))"
                >
                  {{ nameOf(output.record, output.device.device_name) }}
                  <small>{{ output.device.device_name }}</small>
                </ion-checkbox>
              </ion-item>
            }
          </ion-list>
        }
        @if (rendered.hasMore()) {
          <ui-list-end (approached)="rendered.renderMore()" />
        }
        <ion-list
          ><ui-data-status-row [data]="deviceList" [itemCount]="options().length"
        /></ion-list>
      }
    </ion-content>
  `,
  styles: `
    small {
      display: block;
      font: var(--type-small);
      color: var(--text-quiet);
    }
  `,
})
export class SwitchesListPage {
  /**
   * Left undefined, the page offers the choice of shortcuts.
   */
  readonly mode = input<'switch_edit'>();
  /** Not used in mode "switch_edit". */
  readonly shortcuts = input<CloudData<Shortcuts>>();
  /** The device's switches, in mode "switch_edit" only. */
  readonly switch_shortcuts = input<SwitchAppliance[]>([]);

  private readonly ds = inject(DataService);
  private readonly confirmAndSend = confirmAndSend();

  private readonly records = homeRecords(['devices']);
  protected readonly deviceList = this.records.devices;
  /**
   * Empty until the device list has a value. Hidden switches are left out, so they can't be chosen
   * as new shortcuts here.
   */
  protected readonly options = computed(() => {
    const list = this.deviceList.value();
    return (list ? getSwitchesListFromRoomFormat(list) : []).flatMap((room) =>
      room.devices.flatMap((device) =>
        (device.switch_appliances ?? [])
          .filter((record) => !this.isHidden(record))
          .map((record): SwitchOption => ({ room, device, record })),
      ),
    );
  });
  /**
   * Works on the flat options, so portions are measured in switches and may end in the middle of a
   * room.
   */
  protected readonly rendered = scrollRows(this.options);
  /**
   * Groups by the identity of the room object, which works because the options of a room all hold
   * the same reference. Map.groupBy keeps the order of first appearance, so rooms stay in list
   * order. If the rendered rows end after two of a room's five switches, its group has two outputs
   * and grows with the next portion.
   */
  protected readonly groups = computed(() =>
    [...Map.groupBy(this.rendered.rows(), ({ room }) => room)].map(([room, options]) => ({
      room,
      outputs: options,
    })),
  );
  /**
   * The shortcuts are passed as a function because inputs have no value yet while the fields are
   * initialised. The last argument gives the switch id of an existing shortcut, which is
   * comparable to the targetId from toOption.
   */
  protected readonly checkboxes = shortcutCheckboxes(
    () => this.shortcuts()!,
    'switches',
    ({ switch_appliance }) => switch_appliance._id,
  );
  /**
   * Prefers the record in the home records to the copy passed in, so that a change made by
   * hideSwitch shows up in this list. The copy serves only when no such record is found.
   */
  protected readonly deviceSwitches = computed(() =>
    this.switch_shortcuts().map(
      (record) => this.records.find('switches', stripCachePrefix(record._id)) ?? record,
    ),
  );

  /**
   * The checkbox list passes the device's name; with the record alone, as in mode "switch_edit",
   * its device_id takes that place.
   */
  protected nameOf = ({ name, switch_no, device_id }: SwitchAppliance, device = device_id) =>
    outputName(name, device, switch_no);

  /**
   * Describes a switch for the checkboxes in two forms: the request needs just the ids, while the
   * local shortcut is assembled from the cloud's answer and the records at hand, in the shape that
   * groupShortcuts yields. Name and is_configured are left out when undefined instead of being set
   * to undefined.
   */
  protected toOption({ room, device, record }: SwitchOption) {
    const { _id, name, switch_no, switch_type, is_configured } = record;
    return {
      targetId: _id,
      toRequestBody: (home: string) => ({ type: 'switch' as const, home, switch_appliance: _id }),
      toShortcut: (created: { _id: string; home: string }): SwitchShortcut => ({
        ...created,
        type: 'switch',
        switch_appliance: {
          _id,
          switch_no,
          switch_type,
          ...(name !== undefined && { name }),
          ...(is_configured !== undefined && { is_configured }),
          room_id: { _id: room.room_id, name: room.room_name ?? '' },
          UDid: { _id: device._id, wd_id: device.wd_id },
        },
      }),
    };
  }

  /**
   * A record without show_in_app counts as visible; the default applies to undefined only.
   */
  protected isHidden = ({ show_in_app = true }: SwitchAppliance) => !show_in_app;

  /**
   * The second parameter is the new value, not the present one. The template passes the present
   * hidden state, which fits: a hidden switch passes true and so becomes visible, a visible one
   * passes false and becomes hidden.
   */
  protected hideSwitch(record: SwitchAppliance, show_in_app: boolean) {
    const question = show_in_app
      ? {
          head: 'SwitchesListPage.showSwitch',
          text: 'SwitchesListPage.showText',
          ok: 'SwitchesListPage.show',
        }
      : {
          head: 'SwitchesListPage.hideSwitch',
          text: 'SwitchesListPage.hideText',
          ok: 'SwitchesListPage.hide',
        };
    void this.confirmAndSend(
      { ...question, recordId: record._id },
      (ok, err) =>
        this.ds.postEditSwitch({ id: stripCachePrefix(record._id), show_in_app }, ok, err),
      () => {
        // Changes the local record first, so the button needn't wait for the refresh to swap
        // between hide and show.
        this.records.change('switches', stripCachePrefix(record._id), { show_in_app });
        // Another phone may have changed the other switches.
        this.records.refresh(['devices']);
      },
      // The request may have worked nevertheless, or the switch may be deleted.
      () => this.records.refresh(['devices']),
    );
  }
}
