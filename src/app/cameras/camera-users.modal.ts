import { Component, inject, input, linkedSignal } from '@angular/core';
import { IonContent } from '@ionic/angular/ion-content';
import { IonListHeader } from '@ionic/angular/ion-list-header';
import { TranslatePipe } from '@ngx-translate/core';
import { modalCloser } from '../core/dialogs/modal-opener';
import { cameraId } from '../core/help/own-id';
import { Camera } from '../core/model/camera';
import { ifGone } from '../core/model/http-error';
import { oneRequest } from '../core/pages/attempts';
import { DataService } from '../core/rest/data.service';
import { LocalService } from '../core/storage/local.service';
import { ActionButton } from '../ui/action-button';
import { ModalHeader } from '../ui/modal-header';
import { ReadingRow } from '../ui/reading-row';
import { homeUsers } from './home-users';
import { UserTicks } from './user-ticks';

/** Chooses who of the home sees a camera; its owner always does. */
@Component({
  selector: 'page-camera-users',
  imports: [
    ActionButton,
    IonContent,
    IonListHeader,
    ModalHeader,
    ReadingRow,
    TranslatePipe,
    UserTicks,
  ],
  template: `
    <ui-modal-header [title]="'CameraUsersPage.title' | translate" [result]="0" />
    <ion-content class="narrow">
      <cameras-user-ticks [users]="users.value() ?? []" [owner]="cam().owner" [(ticked)]="ticked">
        <ion-list-header>{{ 'CameraUsersPage.manageUserAccess' | translate }}</ion-list-header>
        <ui-reading-row [of]="users" />
      </cameras-user-ticks>
      <ui-action-button
        [label]="'common.save' | translate"
        [disabled]="!users.value()"
        [busy]="saving.busy()"
        (click)="save()"
      />
    </ion-content>
  `,
})
export class CameraUsersPage {
  readonly cam = input.required<Camera>();
  /** Hears what the cloud has agreed to, also when the modal was closed before. */
  readonly saved = input.required<(changes: Partial<Camera>) => void>();
  private readonly ds = inject(DataService);
  private readonly home_id = inject(LocalService).getCurrentHome() ?? '';
  private readonly close = modalCloser();
  protected readonly saving = oneRequest();
  protected readonly users = homeUsers(this.home_id);
  protected readonly ticked = linkedSignal<ReadonlySet<string>>(
    () => new Set(this.cam().accessable_users),
  );

  protected save() {
    const known = this.users.value();
    if (!known) return;
    const cam = this.cam();
    const chosen = known
      .map(({ _id }) => _id)
      .filter((id) => id === cam.owner || this.ticked().has(id));
    const users = [...new Set([...(cam.owner ? [cam.owner] : []), ...chosen])];
    this.saving.send(
      (ok, err) =>
        this.ds.postEditCameraAccess(
          { users, camera_id: cameraId(cam), home_id: this.home_id },
          ok,
          err,
        ),
      () => {
        this.saved()({ accessable_users: users });
        return this.close(0);
      },
      ifGone(() => this.close(0)),
    );
  }
}
