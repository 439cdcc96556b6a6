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
import { failureOf } from '../core/requests';
import { DataService } from '../core/rest/data.service';
import { ActionButton } from '../ui/action-button';
import { Field } from '../ui/field';
import { ModalHeader } from '../ui/modal-header';
import { Select } from '../ui/select';

/** Stands for no room: a list cannot offer nothing. */
const noRoom = 'None';

/** Gives a device another name, and another room of its home. */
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
    <ui-modal-header [title]="'SwitchBoardEditPage.title' | translate: { name: name() }" />
    <ion-content class="narrow">
      <ion-list>
        <ion-list-header>{{ 'SwitchBoardEditPage.details' | translate }}</ion-list-header>
        <ui-field
          autocapitalize="words"
          enterKeyHint="done"
          [label]="'SwitchBoardEditPage.name' | translate"
          [value]="name()"
          (valueChange)="rename($event)"
        />
        @if (!type()?.room_not_valid) {
          <ui-select
            [label]="'SwitchBoardEditPage.room' | translate"
            [choices]="choices()"
            [value]="roomId()"
            (chosen)="move($event)"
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

  /** What the user has not touched stays what others make of it, and is not sent. */
  private readonly newName = signal<string | undefined>(undefined);
  private readonly newRoom = signal<string | undefined>(undefined);
  protected readonly name = computed(() => this.newName() ?? this.device().device_name);
  protected readonly roomId = computed(
    () => this.newRoom() ?? this.device().room_id?._id ?? noRoom,
  );
  protected readonly isTouched = computed(
    () => this.newName() !== undefined || this.newRoom() !== undefined,
  );
  protected readonly type = computed(() => this.device().device_info?.device_Type);
  private readonly rooms = computed(() => this.records.devices.value()?.rooms ?? []);
  protected readonly choices = computed(() => {
    const rooms = this.rooms().map(({ room_id, room_name }) => ({
      label: room_name,
      value: room_id,
    }));
    const canBeWithoutRoom = Number(this.type()?.is_stable) === 0;
    return canBeWithoutRoom
      ? [{ label: this.say.translate('SwitchBoardEditPage.none'), value: noRoom }, ...rooms]
      : rooms;
  });

  protected rename = (name: string) => this.newName.set(name);
  protected move = (room: string) => this.newRoom.set(room);

  protected readonly update = exclusiveAction(async () => {
    const { _id: id } = this.device();
    const device_name = this.newName();
    if (device_name !== undefined && !(await this.renameAtVendor(device_name))) return;
    const named = device_name !== undefined && { device_name };
    const room = this.newRoom();
    const room_id = room === noRoom ? null : room;
    const body = { id, ...named, ...(room_id !== undefined && { room_id }) };
    const failure = await failureOf((ok, err) => this.ds.postEditSwitchBoard(body, ok, err));
    if (failure) return this.refreshIfGone(failure);
    const { room_name: name = '' } = this.rooms().find((one) => one.room_id === room) ?? {};
    const place = room_id ? { _id: room_id, name } : null;
    this.records.change('devices', id, { ...named, ...(room && { room_id: place }) });
    // In the lists it stands elsewhere now.
    this.events.publish('REFRESH_DEVICES', {});
    this.say.toast('SwitchBoardEditPage.success');
    await this.close();
  });

  /** The camera platform must agree before the cloud hears of the name; it says why when it does not. */
  private async renameAtVendor(name: string): Promise<boolean> {
    const { device_info, meta } = this.device();
    if (device_info?.third_party_device_type !== AppConstants.THIRD_PARTY_DEVICE_TYPES.Ty)
      return true;
    return this.loader.during(this.ty.renameDevice(meta?.ty_dev_id ?? '', name)).then(
      () => true,
      () => false,
    );
  }
}
