/*
 * Edits a draft of a device's name and room and sends the changes to the cloud. The draft starts
 * from the device input, and each edit in the template goes through one method that also enables
 * the button. An update first renames the device at the camera platform if it belongs there, then
 * posts to the cloud, then changes the shared home records, publishes a refresh and closes the
 * modal. A failed request ends this chain early, so the local records change only after the cloud
 * has accepted the edit.
 */
import { Component, computed, inject, input, signal } from '@angular/core';
import { IonContent } from '@ionic/angular/ion-content';
import { IonList } from '@ionic/angular/ion-list';
import { IonListHeader } from '@ionic/angular/ion-list-header';
import { TranslatePipe } from '@ngx-translate/core';
import { AppConstants } from '../core/brand/app-constants';
import { refreshIfDeviceGone } from '../core/devices/device-gone';
import { LoaderService } from '../core/dialogs/loader.service';
import { modalCloser } from '../core/dialogs/modal-opener';
import { Say } from '../core/dialogs/say.service';
import { EventsService } from '../core/events.service';
import { HomeRecords } from '../core/homes/home-records';
import { TyService } from '../core/cameras/ty.service';
import { UserDevice } from '../core/model/device';
import { exclusiveAction } from '../core/pages/exclusive-request';
import { formDraft } from '../core/pages/form-draft';
import { failureOf } from '../core/requests';
import { DataService } from '../core/rest/data.service';
import { ActionButton } from '../ui/action-button';
import { Field } from '../ui/field';
import { ModalHeader } from '../ui/modal-header';
import { Select } from '../ui/select';

/** Stands for no room, as a select needs a value. */
const noRoom = 'None';

/** Changes the name and room of a device. */
@Component({
  selector: 'page-switch-board-edit',
  imports: [
    ActionButton,
    Field,
    IonContent,
    IonList,
    IonListHeader,
    ModalHeader,
    Select,
    TranslatePipe,
  ],
  template: `
    <ui-modal-header
      [title]="'SwitchBoardEditPage.title' | translate: { name: draft().device_name }"
    />
    <ion-content class="narrow">
      <ion-list>
        <ion-list-header>{{ 'SwitchBoardEditPage.details' | translate }}</ion-list-header>
        <ui-field
          autocapitalize="words"
          enterKeyHint="done"
          [label]="'SwitchBoardEditPage.name' | translate"
          [value]="draft().device_name"
          (valueChange)="edit({ device_name: $event })"
        />
        @if (!type()?.room_not_valid) {
          <ui-select
            [label]="'SwitchBoardEditPage.room' | translate"
            [choices]="choices()"
            [value]="draft().roomId"
            (chosen)="edit({ roomId: $event })"
          />
        }
      </ion-list>
      <ui-action-button
        [label]="'SwitchBoardEditPage.update' | translate"
        [disabled]="!isTouched()"
        (click)="update()"
      />
    </ion-content>
  `,
})
export class SwitchBoardEditPage {
  readonly device = input.required<UserDevice>();
  private readonly close = modalCloser();
  private readonly ds = inject(DataService);
  private readonly events = inject(EventsService);
  private readonly refreshIfGone = refreshIfDeviceGone();
  private readonly loader = inject(LoaderService);
  private readonly records = inject(HomeRecords);
  private readonly say = inject(Say);
  private readonly ty = inject(TyService);

  /**
   * A device without a room starts with the 'None' value, so the select compares plain strings and
   * needs no case for null.
   */
  protected readonly draft = formDraft(() => {
    const { device_name, room_id } = this.device();
    return { device_name, roomId: room_id?._id ?? noRoom };
  });
  /** Stays true when the user undoes the changes. */
  protected readonly isTouched = signal(false);
  protected readonly type = computed(() => this.device().device_info?.device_Type);
  private readonly rooms = computed(() => this.records.devices.value()?.rooms ?? []);
  protected readonly choices = computed(() => {
    // Until the home's records are loaded, the room list is empty and the select offers no rooms.
    const rooms = this.rooms().map(({ room_id, room_name }) => ({
      label: room_name,
      value: room_id,
    }));
    // A type that is not known gives Number(undefined), which is NaN and not 0, so the choice
    // without a room stays hidden until the type clearly allows it.
    const canBeWithoutRoom = Number(this.type()?.is_stable) === 0;
    return canBeWithoutRoom
      ? [{ label: this.say.translate('SwitchBoardEditPage.none'), value: noRoom }, ...rooms]
      : rooms;
  });

  protected edit(changes: { device_name?: string; roomId?: string }) {
    this.draft.change(changes);
    this.isTouched.set(true);
  }

  protected readonly update = exclusiveAction(async () => {
    const { _id: id } = this.device();
    const { device_name, roomId } = this.draft.changes();
    // The check is against undefined, which means that the name was not changed. A refusal by the
    // camera platform returns here, before the cloud is asked.
    if (device_name !== undefined && !(await this.renameAtVendor(device_name))) return;
    const newName = device_name !== undefined && { device_name };
    // Three cases have to stay apart: undefined leaves the room alone, null removes it and an id
    // sets it. Choosing 'None' turns into null and posts { id, room_id: null }, while an edit of
    // the name alone posts { id, device_name }, because spreading false adds no keys.
    const room_id = roomId === noRoom ? null : roomId;
    const body = { id, ...newName, ...(room_id !== undefined && { room_id }) };
    const failure = await failureOf((ok, err) => this.ds.postEditSwitchBoard(body, ok, err));
    if (failure) return this.refreshIfGone(failure);
    // The cloud takes a room's id, but the records hold an object with id and name, so the name is
    // looked up in the loaded rooms.
    const { room_name: name = '' } = this.rooms().find((room) => room.room_id === room_id) ?? {};
    const newRoom = room_id ? { _id: room_id, name } : null;
    // This tests roomId and not room_id: 'None' is truthy, so a removed room is written to the
    // record as null, whereas an untouched room is undefined and keeps its entry.
    this.records.change('devices', id, { ...newName, ...(roomId && { room_id: newRoom }) });
    // The lists have to show the device in its new room.
    this.events.publish('REFRESH_DEVICES', {});
    this.say.toast('SwitchBoardEditPage.success');
    await this.close();
  });

  /** The camera platform has to accept the new name first; it shows its errors itself. */
  private async renameAtVendor(name: string): Promise<boolean> {
    // Devices of other types count as accepted at once, without a request.
    const { device_info, meta } = this.device();
    if (device_info?.third_party_device_type !== AppConstants.THIRD_PARTY_DEVICE_TYPES.Ty)
      return true;
    return this.loader.during(this.ty.renameDevice(meta?.ty_dev_id ?? '', name)).then(
      () => true,
      () => false,
    );
  }
}
