import { Component, computed, inject, input, signal } from '@angular/core';
import { IonList } from '@ionic/angular/ion-list';
import { IonListHeader } from '@ionic/angular/ion-list-header';
import { TranslatePipe } from '@ngx-translate/core';
import { Say } from '../core/dialogs/say.service';
import { createOnce } from '../core/records/create-once';
import { Camera } from '../core/model/camera';
import { Room } from '../core/model/home';
import { cloudData } from '../core/pages/cloud-data';
import { DataService } from '../core/rest/data.service';
import { LocalService } from '../core/storage/local.service';
import { Field } from '../ui/field';
import { DataStatusRow } from '../ui/data-status-row';
import { pickRoom } from '../ui/prompts/pick-room';
import { Row } from '../ui/row';
import { Select } from '../ui/select';
import { SetupFrame } from '../ui/setup/setup-frame';
import { SetupStep } from '../ui/setup/setup-step';
import { createHomeUsersRequest } from './home-users-request';
import { SetupPayload } from './setup-payload';
import { UserCheckboxes } from './user-checkboxes';

const accessTypes = [
  { label: 'CreateCameraPage.everyone', value: 'everyone' },
  { label: 'CreateCameraPage.selectedUsers', value: 'selected' },
] as const;
type AccessType = (typeof accessTypes)[number]['value'];

/** Sets a new camera's name, room and users, and registers it. */
@Component({
  selector: 'page-create-camera',
  imports: [
    Field,
    IonList,
    IonListHeader,
    DataStatusRow,
    Row,
    Select,
    SetupFrame,
    TranslatePipe,
    UserCheckboxes,
  ],
  template: `
    <ui-setup-frame
      [step]="step"
      [title]="'CreateCameraPage.title' | translate"
      [cancel]="leave"
      [nextLabel]="'CreateCameraPage.createCamera1' | translate"
      [canContinue]="!!name().trim() && users.status() !== 'loading'"
      [busy]="saving.busy()"
      (next)="createDeviceOnServer()"
    >
      <ion-list>
        <ion-list-header>{{ 'CreateCameraPage.createCamera' | translate }}</ion-list-header>
        <ui-field
          autocapitalize="words"
          enterKeyHint="done"
          [label]="'CreateCameraPage.name' | translate"
          [(value)]="name"
        />
        <ui-row
          opens="action"
          [label]="'CreateCameraPage.assignToRoom' | translate"
          [value]="room()?.name"
          (click)="openRoomList()"
        />
        @if (!users.value()) {
          <ui-data-status-row [data]="users" />
        } @else if (otherUsers().length) {
          <ui-select
            translateLabels
            [label]="'CreateCameraPage.cameraAccess' | translate"
            [choices]="accessTypes"
            [value]="access()"
            (chosen)="access.set($event)"
          />
        }
      </ion-list>
      @if (otherUsers().length && access() === 'selected') {
        <cameras-user-checkboxes
          [users]="[me, ...otherUsers()]"
          [owner]="me._id"
          [(selectedIds)]="selectedIds"
        />
      }
    </ui-setup-frame>
  `,
})
export class CreateCameraPage {
  readonly create_camera_payload = input.required<SetupPayload>();
  protected readonly step = new SetupStep();
  private readonly ds = inject(DataService);
  private readonly say = inject(Say);
  private readonly chooseRoom = pickRoom(this.step.homeId);
  protected readonly saving = createOnce<Camera>(
    () => undefined,
    (cloud, ok, err) => cloud.getHomesCameras(this.step.homeId, ok, err),
  );

  protected readonly accessTypes = accessTypes;
  protected readonly me = this.getSignedInUser();
  protected readonly name = signal('');
  protected readonly room = signal<Room | undefined>(undefined);
  protected readonly access = signal<AccessType>('everyone');
  protected readonly users = cloudData(createHomeUsersRequest(this.step.homeId));
  protected readonly otherUsers = computed(
    () => this.users.value()?.filter(({ _id }) => _id !== this.me._id) ?? [],
  );
  protected readonly selectedIds = signal<ReadonlySet<string>>(new Set());

  protected leave = () =>
    this.step.confirmExit('CreateCameraPage.exitSetup', 'CreateCameraPage.exitSetup2');

  constructor() {
    this.users.load();
  }

  protected async openRoomList() {
    const room = await this.chooseRoom();
    if (room) this.room.set(room);
  }

  protected createDeviceOnServer() {
    const isAllowed = (id: string) => this.access() === 'everyone' || this.selectedIds().has(id);
    const ids = this.otherUsers().map(({ _id }) => _id);
    const camera = {
      ...this.create_camera_payload(),
      name: this.name().trim(),
      home_id: this.step.homeId,
      room_id: this.room()?._id ?? null,
      accessable_users: [this.me._id, ...ids.filter(isAllowed)],
    };
    this.saving.send(
      camera,
      (ok, err) => this.ds.postCreateCamera(camera, () => ok(''), err),
      () => {
        this.say.alert('common.success', 'CreateCameraPage.cameraAdded');
        return this.step.closeAll('REFRESH');
      },
    );
  }

  private getSignedInUser() {
    const { _id = '', name = '' } = inject(LocalService).getUser();
    return { _id, name };
  }
}
