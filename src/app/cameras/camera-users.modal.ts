import { Component, inject, input, linkedSignal, OnInit } from '@angular/core';
import { IonContent } from '@ionic/angular/ion-content';
import { IonListHeader } from '@ionic/angular/ion-list-header';
import { TranslatePipe } from '@ngx-translate/core';
import { modalCloser } from '../core/dialogs/modal-opener';
import { cameraId } from '../core/utils/record-ids';
import { Camera } from '../core/model/camera';
import { HomeMember } from '../core/model/home';
import { Err, onNotFound, Ok } from '../core/model/http-error';
import { exclusiveRequest } from '../core/pages/exclusive-request';
import { cloudData } from '../core/pages/cloud-data';
import { DataService } from '../core/rest/data.service';
import { LocalService } from '../core/storage/local.service';
import { ActionButton } from '../ui/action-button';
import { ModalHeader } from '../ui/modal-header';
import { DataStatusRow } from '../ui/data-status-row';
import { askHomeUsers } from './home-users';
import { UserTicks } from './user-ticks';

interface Sharing {
  users: HomeMember[];
  /** The ids of those who see the camera. */
  seenBy: ReadonlySet<string>;
}

/** Chooses who of the home sees a camera; its owner always does. */
@Component({
  selector: 'page-camera-users',
  imports: [
    ActionButton,
    IonContent,
    IonListHeader,
    ModalHeader,
    DataStatusRow,
    TranslatePipe,
    UserTicks,
  ],
  template: `
    <ui-modal-header [title]="'CameraUsersPage.title' | translate" [result]="0" />
    <ion-content class="narrow">
      <cameras-user-ticks
        [users]="sharing.value()?.users ?? []"
        [owner]="cam().owner"
        [(ticked)]="ticked"
      >
        <ion-list-header>{{ 'CameraUsersPage.manageUserAccess' | translate }}</ion-list-header>
        <ui-reading-row [data]="sharing" />
      </cameras-user-ticks>
      <ui-action-button
        [label]="'common.save' | translate"
        [disabled]="!sharing.value()"
        [busy]="saving.busy()"
        (click)="save()"
      />
    </ion-content>
  `,
})
export class CameraUsersPage implements OnInit {
  readonly cam = input.required<Camera>();
  /** Hears what the cloud has agreed to, also when the modal was closed before. */
  readonly saved = input.required<(changes: Partial<Camera>) => void>();
  private readonly ds = inject(DataService);
  private readonly home_id = inject(LocalService).getCurrentHome() ?? '';
  private readonly close = modalCloser();
  protected readonly saving = exclusiveRequest();
  private readonly askUsers = askHomeUsers(this.home_id);
  protected readonly sharing = cloudData<Sharing>((ok, err) => this.read(ok, err));
  protected readonly ticked = linkedSignal<ReadonlySet<string>>(
    () => this.sharing.value()?.seenBy ?? new Set(),
  );

  ngOnInit() {
    this.sharing.load();
  }

  protected save() {
    const known = this.sharing.value();
    if (!known) return;
    const { owner } = this.cam();
    const ticked = this.ticked();
    const isChanged = (id: string) => ticked.has(id) !== known.seenBy.has(id);
    this.saving.send<string[]>(
      // The cloud takes the whole list: what another phone has changed meanwhile stays in it.
      (ok, err) =>
        this.read(({ users, seenBy }) => {
          const chosen = users
            .map(({ _id }) => _id)
            .filter((id) => id === owner || (isChanged(id) ? ticked : seenBy).has(id));
          const all = [...new Set([...(owner ? [owner] : []), ...chosen])];
          const body = { users: all, camera_id: cameraId(this.cam()), home_id: this.home_id };
          this.ds.postEditCameraAccess(body, () => ok(all), err);
        }, err),
      (accessable_users) => {
        this.saved()({ accessable_users });
        return this.close(0);
      },
      onNotFound(() => this.close(0)),
    );
  }

  private read(ok: Ok<Sharing>, err: Err) {
    const take = (users: HomeMember[], cameras: Camera[]) => {
      const camera = cameras.find((one) => cameraId(one) === cameraId(this.cam()));
      if (camera) return ok({ users, seenBy: new Set(camera.accessable_users) });
      err();
      // The page under it says that the camera is gone.
      return void this.close(0);
    };
    const ds = this.ds.withOptions({ overlay: false });
    this.askUsers(
      (users) => ds.getHomesCameras(this.home_id, (cameras) => take(users, cameras), err),
      err,
    );
  }
}
