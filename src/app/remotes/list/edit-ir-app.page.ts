/*
 * Collects edits to an appliance's name, room and blaster in a draft and saves them in one
 * request. What the form shows is the stored record overlaid with the draft, and its inputs write
 * back through change. After a successful save the same draft is applied to the local record, the
 * schedules learn of a new blaster and the page is left. Nothing here empties the draft when
 * saving fails, so the user can try again.
 */
import { Component, computed, inject, linkedSignal } from '@angular/core';
import { IonList } from '@ionic/angular/ion-list';
import { IonListHeader } from '@ionic/angular/ion-list-header';
import { TranslatePipe } from '@ngx-translate/core';
import { homeRecords } from '../../core/homes/home-records';
import { shownRecord } from '../../core/homes/shown-record';
import { blasterOf } from '../../core/infrared/key-signal';
import { onNotFound } from '../../core/model/http-error';
import { IrAppliance } from '../../core/model/infrared';
import { exclusiveRequest, exclusiveAction } from '../../core/pages/exclusive-request';
import { whenLoaded } from '../../core/pages/when-loaded';
import { NavService } from '../../core/pages/nav.service';
import { pageParams } from '../../core/pages/page-params';
import { SchedulesModals } from '../../schedules/schedules.modals';
import { Field } from '../../ui/field';
import { FormPage } from '../../ui/form-page';
import { Row } from '../../ui/row';
import { Select } from '../../ui/select';
import { RemotesModals } from '../remotes.modals';
import { saveRemote } from '../save-remote';
import { listBlasters, groupDevicesByRoom } from '../setup/blasters';

/**
 * Declaration merging adds this page's entry to the shared PageParams, so the type of its
 * parameters stays beside the page.
 */
declare module '../../core/pages/page-params-types' {
  interface PageParams {
    /** The id of an appliance of the current home. */
    EditIrAppPage: { id: string };
  }
}

/**
 * An absent key means unchanged; hasChanges and updateIrApp both rely on that.
 */
type ApplianceChanges = Partial<Pick<IrAppliance, 'name' | 'room_id' | 'paired_ud'>>;

/** Edits an appliance's name, room and blaster. */
@Component({
  selector: 'page-edit-ir-app',
  imports: [Field, FormPage, IonList, IonListHeader, Row, Select, TranslatePipe],
  template: `
    <ui-form-page
      [title]="'EditIrAppPage.title' | translate: { name: name() }"
      [submitLabel]="'EditIrAppPage.update' | translate"
      [canSubmit]="hasChanges()"
      [busy]="saving.busy()"
      (submitted)="updateIrApp()"
    >
      <ion-list>
        <ion-list-header>{{ 'EditIrAppPage.edit' | translate }}</ion-list-header>
        <ui-field
          autocapitalize="words"
          enterKeyHint="done"
          [label]="'EditIrAppPage.name' | translate"
          [value]="name()"
          (valueChange)="change({ name: $event })"
        />
        <ui-select
          [label]="'EditIrAppPage.room' | translate"
          [choices]="roomChoices()"
          [value]="room()?._id"
          (chosen)="onRoomChange($event)"
        />
        <ui-row
          opens="action"
          [label]="'EditIrAppPage.paired' | translate"
          [value]="blaster()?.device_name ?? ('common.select' | translate)"
          (click)="openDeviceList()"
        />
      </ion-list>
    </ui-form-page>
  `,
})
export class EditIrAppPage {
  private readonly params = pageParams('EditIrAppPage');
  private readonly modals = inject(RemotesModals);
  private readonly navCtrl = inject(NavService);
  private readonly schedules = inject(SchedulesModals);
  private readonly records = homeRecords(['remotes', 'devices'], 60_000);

  private readonly id = computed(() => this.params()?.id);
  private readonly appliance = shownRecord('EditIrAppPage', 'remotes', this.id);
  /** Only what the user has changed is sent. */
  private readonly changes = linkedSignal<string | undefined, ApplianceChanges>({
    source: this.id,
    // The draft starts empty and is emptied again when the id changes, so edits to one appliance
    // cannot be saved to another.
    computation: () => ({}),
  });
  /**
   * The draft is spread last and wins: with the stored name 'TV' and the draft { name: 'Den' },
   * name() is 'Den', while room and blaster still come from the record.
   */
  private readonly edited = computed(() => ({ ...this.appliance(), ...this.changes() }));
  protected readonly name = computed(() => this.edited().name ?? '');
  protected readonly room = computed(() => this.edited().room_id ?? undefined);
  protected readonly blaster = computed(() => blasterOf(this.edited()));
  /**
   * Counts keys, not differences: a name that was changed and then typed back still counts as a
   * change.
   */
  protected readonly hasChanges = computed(() => Object.keys(this.changes()).length > 0);
  protected readonly saving = exclusiveRequest();
  private readonly whenDevicesLoaded = whenLoaded(this.records.devices);

  /** The appliance's own room until the home's rooms are loaded. */
  private readonly rooms = computed(() => {
    const currentRoom = this.appliance()?.room_id;
    const rooms = this.records.devices.value()?.rooms;
    // Loaded rooms are renamed to the _id and name that appliances use. In the fallback, flat
    // makes a list of one from a room and an empty list from [], which stands in for a missing or
    // null room.
    return (
      rooms?.map(({ room_id: _id, room_name: name }) => ({ _id, name })) ??
      [currentRoom ?? []].flat()
    );
  });
  protected readonly roomChoices = computed(() =>
    this.rooms().map(({ _id, name }) => ({ label: name, value: _id })),
  );

  protected readonly change = (changes: ApplianceChanges) =>
    this.changes.update((current) => ({ ...current, ...changes }));

  /** The blaster is kept even if it is in another room. */
  protected onRoomChange(id: string) {
    // The whole room goes into the draft, since its name is shown and later stored in the local
    // record. Choosing the room already shown adds nothing.
    const room = this.rooms().find(({ _id }) => _id === id);
    if (room && id !== this.room()?._id) this.change({ room_id: room });
  }

  protected readonly openDeviceList = exclusiveAction(async () => {
    const devices = await this.whenDevicesLoaded();
    // Loading may outlast the page, and the choice must not open over another one.
    if (!devices || !this.navCtrl.isAt('EditIrAppPage')) return;
    // This is the room of the draft, so one chosen a moment ago already counts before it is saved.
    const groups = listBlasters(this.room()?._id, groupDevicesByRoom(devices));
    const device = await this.modals.chooseDevice(groups, this.blaster()?._id);
    if (!device) return;
    const { _id, wd_id, device_name } = device;
    this.change({ paired_ud: { _id, wd_id, device_name } });
  });

  protected updateIrApp() {
    const id = this.appliance()?._id;
    if (!id) return;
    const changes = this.changes();
    const { name, room_id: room, paired_ud: blaster } = changes;
    // An emptied name is '', which a test for truth would drop, so name is compared with
    // undefined. Room and blaster are objects and are sent as ids: a draft with only a room gives
    // { id, room_id }.
    const body = {
      id,
      ...(name !== undefined && { name }),
      ...(room && { room_id: room._id }),
      ...(blaster && { paired_ud: blaster._id }),
    };
    this.saving.send(
      saveRemote(this.records, body),
      () => {
        // The draft was read before sending, so the record gets what was sent even if the user has
        // typed on since.
        this.records.change('remotes', id, changes);
        const remote = this.records.find('remotes', id);
        // A new name or room alone does not touch the schedules. The update is not awaited, and
        // the page closes meanwhile.
        if (blaster) void this.schedules.updateForRemote(remote, { hasNewBlaster: true });
        return this.navCtrl.leave('EditIrAppPage');
      },
      onNotFound(() => this.records.refresh(['remotes'])),
    );
  }
}
