import { Component, computed, inject, input } from '@angular/core';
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
import { formDraft } from '../core/pages/form-draft';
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

/** Stands for "no room": a select cannot offer undefined. */
const noRoom = 'None';

interface CameraDraft {
  name: string;
  roomId: string;
  connection: CameraConnection;
  usesOnline: boolean;
}

const toDraft = (camera: Camera): CameraDraft => ({
  name: camera.name,
  roomId: camera.room_id?._id ?? noRoom,
  connection: toConnection(camera),
  usesOnline: usesOnline(camera),
});

/** Edits a camera's name, room and connection. */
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
          [value]="draft().name"
          (valueChange)="draft.change({ name: $event })"
        />
        <ui-select
          [label]="'EditCameraPage.room' | translate"
          [choices]="roomChoices()"
          [value]="draft().roomId"
          (chosen)="draft.change({ roomId: $event })"
        />
      </ion-list>
      @if (cam().url) {
        <cameras-connection-fields
          [connection]="draft().connection"
          (connectionChange)="draft.change({ connection: $event })"
        />
        <cameras-online-ports
          [isUsed]="draft().usesOnline"
          [connection]="draft().connection"
          (connectionChange)="draft.change({ connection: $event })"
        >
          <ion-item>
            <ion-checkbox
              [checked]="draft().usesOnline"
              (ionChange)="draft.change({ usesOnline: $event.detail.checked })"
              >{{ 'CameraConnection.useOnline' | translate }}</ion-checkbox
            >
          </ion-item>
        </cameras-online-ports>
      }
      <ui-action-button
        [label]="'common.save' | translate"
        [disabled]="!draft().name.trim()"
        [busy]="saving.busy()"
        (click)="updateCam()"
      />
    </ion-content>
  `,
})
export class EditCameraPage {
  readonly cam = input.required<Camera>();
  /** Called when the cloud has accepted changes, even after the modal has closed. */
  readonly saved = input.required<(changes: Partial<Camera>) => void>();
  private readonly ds = inject(DataService);
  private readonly say = inject(Say);
  private readonly homeId = inject(LocalService).getCurrentHome() ?? '';
  private readonly close = modalCloser();
  protected readonly saving = exclusiveRequest();

  protected readonly draft = formDraft(() => toDraft(this.cam()));
  private readonly roomList = cloudData<{ rooms: Room[] }>((ok, err) =>
    this.ds.getHomesRooms(this.homeId, ok, err, false),
  );
  /** The camera's own room is known before the list is loaded. */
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
    const draft = this.draft();
    const error = validateConnection(draft.connection);
    if (error) return this.say.alert(...error);
    const room = this.rooms().find(({ _id }) => _id === draft.roomId);
    const savedFields = toCameraFields(toDraft(cam), cam.room_id);
    const editedFields = toCameraFields({ ...draft, name: draft.name.trim() }, room);
    // Another phone may have changed other fields.
    const changes: Record<string, unknown> = Object.fromEntries(
      Object.entries(editedFields)
        .filter(([field, value]) => value !== savedFields[field])
        // An undefined value would not be sent, and the cloud would keep an emptied port.
        .map(([field, value]) => [field, value ?? null] as const),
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

/** A camera's fields as the cloud expects them. */
const toCameraFields = (
  { name, connection, usesOnline: use_online }: CameraDraft,
  room: Pick<Room, '_id'> | null | undefined,
): Record<string, unknown> => ({
  name,
  room_id: room?._id ?? null,
  ...toOfflineFields(connection),
  ...toOnlineFields(connection),
  use_online,
});
