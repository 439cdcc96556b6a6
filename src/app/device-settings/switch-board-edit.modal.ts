import { Component, computed, inject, input, linkedSignal, OnInit, signal } from '@angular/core';
import { IonContent } from '@ionic/angular/ion-content';
import { IonList } from '@ionic/angular/ion-list';
import { IonListHeader } from '@ionic/angular/ion-list-header';
import { TranslatePipe } from '@ngx-translate/core';
import { AppConstants } from '../core/brand/app-constants';
import { LoaderService } from '../core/dialogs/loader.service';
import { modalCloser } from '../core/dialogs/modal-opener';
import { Say } from '../core/dialogs/say.service';
import { EventsService } from '../core/events.service';
import { TyService } from '../core/cameras/ty.service';
import { DeviceType } from '../core/model/device-type';
import { Room } from '../core/model/home';
import { oneRun } from '../core/pages/attempts';
import { DataService } from '../core/rest/data.service';
import { succeeds } from '../core/requests';
import { ActionButton } from '../ui/action-button';
import { Field } from '../ui/field';
import { ModalHeader } from '../ui/modal-header';
import { Select } from '../ui/select';
import { DeviceVisit } from './device-visit';

/** Stands for no room: a list cannot offer nothing. */
const none = 'None';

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
    <ui-modal-header [title]="('common.edit' | translate) + ' ' + name()" />
    <ion-content class="narrow">
      <ion-list>
        <ion-list-header>{{ 'SwitchBoardEditPage.details' | translate }}</ion-list-header>
        <ui-field
          capitals="words"
          enter="done"
          [label]="'SwitchBoardEditPage.name' | translate"
          [(value)]="name"
          (valueChange)="touched.set(true)"
        />
        @if (!type()?.room_not_valid) {
          <ui-select
            [label]="'SwitchBoardEditPage.room' | translate"
            [choices]="choices()"
            [value]="room()"
            (chosen)="move($event)"
          />
        }
      </ion-list>
      <ui-action-button
        [label]="'SwitchBoardEditPage.update' | translate"
        [disabled]="!touched()"
        (click)="update()"
      />
    </ion-content>
  `,
})
export class SwitchBoardEditPage implements OnInit {
  /** Shared with the page that opened the modal. */
  readonly visit = input.required<DeviceVisit>();
  private readonly close = modalCloser();
  private readonly ds = inject(DataService);
  private readonly events = inject(EventsService);
  private readonly loader = inject(LoaderService);
  private readonly say = inject(Say);
  private readonly ty = inject(TyService);

  protected readonly name = linkedSignal(() => this.visit().switchboard.device_name);
  protected readonly room = linkedSignal(() => this.visit().room_id ?? none);
  protected readonly touched = signal(false);
  private readonly moved = signal(false);
  protected readonly type = signal<DeviceType | undefined>(undefined);
  /** Until all are known, the one in which the device is. */
  private readonly rooms = linkedSignal<Pick<Room, '_id' | 'name'>[]>(() => {
    const { room_id: _id, roomName: name } = this.visit();
    return _id && name ? [{ _id, name }] : [];
  });
  protected readonly choices = computed(() => {
    const rooms = this.rooms().map(({ _id, name }) => ({ label: name, value: _id }));
    const mayHaveNone = Number(this.type()?.is_stable) === 0;
    return mayHaveNone
      ? [{ label: this.say.text('SwitchBoardEditPage.none'), value: none }, ...rooms]
      : rooms;
  });

  ngOnInit() {
    const { switchboard, homeId = '' } = this.visit();
    const failed = () => undefined;
    this.ds.getADevType(switchboard.device_type ?? '', ([type]) => this.type.set(type), failed);
    this.ds.getHomesRooms(homeId, ({ rooms }) => this.rooms.set(rooms), failed);
  }

  protected move(room: string) {
    this.room.set(room);
    this.touched.set(true);
    this.moved.set(true);
  }

  protected readonly update = oneRun(async () => {
    const { switchboard } = this.visit();
    const device_name = this.name();
    const type = this.type();
    // What the user chose counts also where nobody knows the type.
    const isPlaced = type ? type.room_not_valid !== 1 : this.moved();
    const room = this.rooms().find(({ _id }) => _id === this.room());
    const room_id = this.room() === none ? null : this.room();
    const isRenamed = await this.renameOutside(device_name);
    if (!isRenamed) return;

    const body = { id: switchboard._id, device_name, ...(isPlaced && { room_id }) };
    const isSaved = await succeeds((ok, err) => this.ds.postEditSwitchBoard(body, ok, err));
    if (!isSaved) return;
    switchboard.device_name = device_name;
    if (isPlaced) Object.assign(this.visit(), { room_id, roomName: room?.name });
    this.events.publish('REFRESH_DEVICES', {});
    this.say.toast('SwitchBoardEditPage.success');
    await this.close();
  });

  /** The camera platform must agree before the cloud hears of the name; it says why when it does not. */
  private async renameOutside(name: string): Promise<boolean> {
    const { device_info, meta } = this.visit().switchboard;
    if (device_info?.third_party_device_type !== AppConstants.THIRD_PARTY_DEVICE_TYPES.Ty)
      return true;
    return this.loader.during(this.ty.renameDevice(meta?.ty_dev_id ?? '', name)).then(
      () => true,
      () => false,
    );
  }
}
