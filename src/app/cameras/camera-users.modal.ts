/*
 * Lets the user tick which members of a home can see a camera, and sends the resulting list. Two
 * copies of the access data are kept: access is what the user sees and edits, while newestAccess
 * is handed to saveRecord as the basis for the list that is sent. Saving compares the ticks with
 * access to find what the user changed, and applies just these changes to the newest data. So
 * changes made elsewhere in the meantime survive, although the cloud replaces the whole list.
 */
import { Component, inject, input, linkedSignal, OnInit } from '@angular/core';
import { IonContent } from '@ionic/angular/ion-content';
import { IonListHeader } from '@ionic/angular/ion-list-header';
import { TranslatePipe } from '@ngx-translate/core';
import { modalCloser } from '../core/dialogs/modal-opener';
import { cameraId } from '../core/utils/record-ids';
import { Camera } from '../core/model/camera';
import { HomeMember } from '../core/model/home';
import { onNotFound } from '../core/model/http-error';
import { exclusiveRequest } from '../core/pages/exclusive-request';
import { cloudData } from '../core/pages/cloud-data';
import { recordSaver } from '../core/records/save-record';
import { Request } from '../core/requests';
import { CloudApi, DataService } from '../core/rest/data.service';
import { LocalService } from '../core/storage/local.service';
import { ActionButton } from '../ui/action-button';
import { ModalHeader } from '../ui/modal-header';
import { DataStatusRow } from '../ui/data-status-row';
import { createHomeUsersRequest } from './home-users-request';
import { UserCheckboxes } from './user-checkboxes';

interface CameraAccess {
  users: HomeMember[];
  /** Ids of the users who can see the camera. */
  allowedIds: ReadonlySet<string>;
}

/** Selects who can see a camera. Its owner always can. */
@Component({
  selector: 'page-camera-users',
  imports: [
    ActionButton,
    IonContent,
    IonListHeader,
    ModalHeader,
    DataStatusRow,
    TranslatePipe,
    UserCheckboxes,
  ],
  template: `
    <ui-modal-header [title]="'CameraUsersPage.title' | translate" [result]="0" />
    <ion-content class="narrow">
      <cameras-user-checkboxes
        [users]="access.value()?.users ?? []"
        [owner]="cam().owner"
        [(selectedIds)]="selectedIds"
      >
        <ion-list-header>{{ 'CameraUsersPage.manageUserAccess' | translate }}</ion-list-header>
        <ui-data-status-row [data]="access" />
      </cameras-user-checkboxes>
      <ui-action-button
        [label]="'common.save' | translate"
        [disabled]="!access.value()"
        [busy]="saving.busy()"
        (click)="save()"
      />
    </ion-content>
  `,
})
export class CameraUsersPage implements OnInit {
  readonly cam = input.required<Camera>();
  /** Called when the cloud has accepted changes, even after the modal has closed. */
  readonly saved = input.required<(changes: Partial<Camera>) => void>();
  private readonly ds = inject(DataService);
  private readonly home_id = inject(LocalService).getCurrentHome() ?? '';
  private readonly close = modalCloser();
  protected readonly saving = exclusiveRequest();
  private readonly saveRecord = recordSaver();
  /**
   * Calls accessRequest while the fields are being initialised, so ds and home_id must be declared
   * above.
   */
  protected readonly access = cloudData(this.accessRequest(this.ds.withOptions({ loader: false })));
  private readonly newestAccess = cloudData(this.accessRequest(this.ds.background));
  /**
   * Starts from the loaded ids and can then be edited by the checkboxes. A new value of access
   * resets it, which discards unsaved ticks.
   */
  protected readonly selectedIds = linkedSignal<ReadonlySet<string>>(
    () => this.access.value()?.allowedIds ?? new Set(),
  );

  ngOnInit() {
    // The answer is matched against cam, a required input that cannot be read before Angular has
    // set it, so loading must not start in the constructor.
    this.access.load();
  }

  protected save() {
    const access = this.access.value();
    if (!access) return;
    const { owner } = this.cam();
    const selectedIds = this.selectedIds();
    // Compares with the data that was on screen, not with the newest, because only that tells what
    // the user did.
    const isChanged = (id: string) => selectedIds.has(id) !== access.allowedIds.has(id);
    const camera_id = cameraId(this.cam());
    this.saving.send(
      // The cloud replaces the whole list.
      this.saveRecord(camera_id, this.newestAccess, this.newestAccess.value, {
        build({ users, allowedIds }) {
          // Example: the screen showed a and b, the user unticks b, and the newest data also
          // allows c. Then b has changed and follows the ticks, so it is dropped; a and c are
          // unchanged and follow the newest data, so both stay. Ids of people who are no longer in
          // the home's users are dropped too.
          const memberIds = users
            .map(({ _id }) => _id)
            .filter((id) => id === owner || (isChanged(id) ? selectedIds : allowedIds).has(id));
          // Puts the owner first, even if the users do not include them. The set removes the
          // second entry if they do.
          return [...new Set([...(owner ? [owner] : []), ...memberIds])];
        },
        send: (cloud, users, ok, err) =>
          cloud.postEditCameraAccess({ users, camera_id, home_id: this.home_id }, ok, err),
      }),
      (accessable_users) => {
        // Passes on the list that was sent, so the page below can show it before it reloads.
        this.saved()({ accessable_users });
        return this.close(0);
      },
      onNotFound(() => this.close(0)),
    );
  }

  /** Responds with nothing if the camera is gone. */
  private accessRequest(ds: CloudApi): Request<CameraAccess | undefined> {
    const requestUsers = createHomeUsersRequest(this.home_id, ds);
    const onAnswer = (users: HomeMember[], cameras: Camera[]) => {
      const camera = cameras.find((one) => cameraId(one) === cameraId(this.cam()));
      // The page below reports that the camera is gone.
      if (!camera) void this.close(0);
      // Undefined keeps the save button disabled and makes save return early. A camera without a
      // list of users gives an empty set.
      return camera && { users, allowedIds: new Set(camera.accessable_users) };
    };
    // Asks for the users first and then for the cameras. If either request fails, err is called
    // and no partial result is delivered.
    return (ok, err) =>
      requestUsers(
        (users) => ds.getHomesCameras(this.home_id, (cameras) => ok(onAnswer(users, cameras)), err),
        err,
      );
  }
}
