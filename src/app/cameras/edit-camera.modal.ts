import { Component, computed, inject, input, linkedSignal } from '@angular/core';
import { IonCheckbox } from '@ionic/angular/ion-checkbox';
import { IonContent } from '@ionic/angular/ion-content';
import { IonItem } from '@ionic/angular/ion-item';
import { IonList } from '@ionic/angular/ion-list';
import { IonListHeader } from '@ionic/angular/ion-list-header';
import { TranslatePipe } from '@ngx-translate/core';
import { modalCloser } from '../core/dialogs/modal-opener';
import { Say } from '../core/dialogs/say.service';
import { cameraId } from '../core/utils/record-ids';
import { Camera } from '../core/model/camera';
import { Room } from '../core/model/home';
import { onNotFound } from '../core/model/http-error';
import { exclusiveRequest } from '../core/pages/exclusive-request';
import { cloudData } from '../core/pages/cloud-data';
import { DataService } from '../core/rest/data.service';
import { LocalService } from '../core/storage/local.service';
import { ActionButton } from '../ui/action-button';
import { Field } from '../ui/field';
import { ModalHeader } from '../ui/modal-header';
import { Select } from '../ui/select';
import {
  CameraConnection,
  toConnection,
  validateConnection,
  toOfflineFields,
  toOnlineFields,
} from './camera-connection';
import { ConnectionFields } from './connection-fields';
import { OnlinePorts } from './online-ports';
import { usesOnline } from './stream-address';

/** Stands for no room: a list cannot offer nothing. */
const noRoom = 'None';

/** Changes what a camera is called, where it is and how it is reached. */
@Component({
  selector: 'page-edit-camera',
  imports: [
    ActionButton,
    ConnectionFields,
    Field,
    IonCheckbox,
    IonContent,
    IonItem,
    IonList,
    IonListHeader,
    ModalHeader,
    OnlinePorts,
    Select,
    TranslatePipe,
  ],
  template: `
    <ui-modal-header [title]="'EditCameraPage.title' | translate" [result]="0" />
    <ion-content class="narrow">
      <ion-list>
        <ion-list-header>{{ 'EditCameraPage.editCameraDetails' | translate }}</ion-list-header>
        <ui-field
          autocapitalize="words"
          [label]="'EditCameraPage.name' | translate"
          [(value)]="name"
        />
        <ui-select
          [label]="'EditCameraPage.room' | translate"
          [choices]="roomChoices()"
          [value]="roomId()"
          (chosen)="roomId.set($event)"
        />
      </ion-list>
      @if (cam().url) {
        <cameras-connection-fields [(connection)]="connection" />
        <cameras-online-ports [isUsed]="usesOnline()" [(connection)]="connection">
          <ion-item>
            <ion-checkbox
              [checked]="usesOnline()"
              (ionChange)="usesOnline.set($event.detail.checked)"
              >{{ 'CameraConnection.useOnline' | translate }}</ion-checkbox
            >
          </ion-item>
        </cameras-online-ports>
      }
      <ui-action-button
        [label]="'common.save' | translate"
        [disabled]="!name().trim()"
        [busy]="saving.busy()"
        (click)="updateCam()"
      />
    </ion-content>
  `,
})
export class EditCameraPage {
  readonly cam = input.required<Camera>();
  /** Hears what the cloud has agreed to, also when the modal was closed before. */
  readonly saved = input.required<(changes: Partial<Camera>) => void>();
  private readonly ds = inject(DataService);
  private readonly say = inject(Say);
  private readonly homeId = inject(LocalService).getCurrentHome() ?? '';
  private readonly close = modalCloser();
  protected readonly saving = exclusiveRequest();

  protected readonly name = linkedSignal(() => this.cam().name);
  protected readonly roomId = linkedSignal(() => this.cam().room_id?._id ?? noRoom);
  protected readonly connection = linkedSignal<CameraConnection>(() => toConnection(this.cam()));
  protected readonly usesOnline = linkedSignal(() => usesOnline(this.cam()));
  private readonly roomList = cloudData<{ rooms: Room[] }>((ok, err) =>
    this.ds.getHomesRooms(this.homeId, ok, err, false),
  );
  /** Its own room is known before the others are. */
  private readonly rooms = computed(() => {
    const own = this.cam().room_id;
    return this.roomList.value()?.rooms ?? (own ? [own] : []);
  });
  protected readonly roomChoices = computed(() => [
    { label: this.say.translate('EditCameraPage.none'), value: noRoom },
    ...this.rooms().map(({ _id, name }) => ({ label: name, value: _id })),
  ]);

  constructor() {
    this.roomList.load();
  }

  protected updateCam() {
    const cam = this.cam();
    const error = validateConnection(this.connection());
    if (error) return this.say.alert(...error);
    const room = this.rooms().find(({ _id }) => _id === this.roomId());
    const savedFields = toCameraFields(cam.name, cam.room_id, toConnection(cam), usesOnline(cam));
    const editedFields = toCameraFields(
      this.name().trim(),
      room,
      this.connection(),
      this.usesOnline(),
    );
    // Another phone may have changed the rest meanwhile.
    const changes = Object.fromEntries(
      Object.entries(editedFields).filter(([field, value]) => value !== savedFields[field]),
    );
    this.saving.send(
      (ok, err) => this.ds.postEditCamera({ camera_id: cameraId(cam), ...changes }, ok, err),
      () => {
        this.saved()({ ...changes, ...('room_id' in changes && { room_id: room ?? null }) });
        return this.close(cam);
      },
      onNotFound(() => this.close(0)),
    );
  }
}

/** A camera's fields as the cloud takes them. */
const toCameraFields = (
  name: string,
  room: Pick<Room, '_id'> | null | undefined,
  connection: CameraConnection,
  use_online: boolean,
): Record<string, unknown> => ({
  name,
  room_id: room?._id ?? null,
  ...toOfflineFields(connection),
  ...toOnlineFields(connection),
  use_online,
});
