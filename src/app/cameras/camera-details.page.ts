/*
 * Shows one camera out of the home's list and lets the user edit it, manage its access or delete
 * it. The page has no request of its own for a single camera: it loads the whole list into
 * cameras, and everything displayed is computed from the entry whose id matches the page
 * parameter. Dialogs write accepted changes into that list, and it is loaded again when they
 * close. A camera that is missing from a server answer, a deletion or a switch of home sets the
 * reason for which the page closes.
 */
import { Component, computed, inject, signal, Type } from '@angular/core';
import { IonList } from '@ionic/angular/ion-list';
import { TranslatePipe } from '@ngx-translate/core';
import { peopleOutline, trashOutline } from 'ionicons/icons';
import { confirmAndSend } from '../core/dialogs/confirm-dialog';
import { modalOpener } from '../core/dialogs/modal-opener';
import { Say } from '../core/dialogs/say.service';
import { cameraId } from '../core/utils/record-ids';
import { HomeRecords } from '../core/homes/home-records';
import { Camera } from '../core/model/camera';
import { onNotFound, Ok } from '../core/model/http-error';
import { leaveWhenGone } from '../core/pages/leave-when-gone';
import { onPageEnter } from '../core/pages/on-page-enter';
import { cloudData } from '../core/pages/cloud-data';
import { pageParams } from '../core/pages/page-params';
import { onRefreshDue } from '../core/pages/refresh';
import { DataService } from '../core/rest/data.service';
import { LocalService } from '../core/storage/local.service';
import { DetailsPage } from '../ui/details-page';
import { DataStatusRow } from '../ui/data-status-row';
import { Row } from '../ui/row';
import { CameraUsersPage } from './camera-users.modal';
import { EditCameraPage } from './edit-camera.modal';
import { toDisplayName } from './supported-cameras';

declare module '../core/pages/page-params-types' {
  interface PageParams {
    /** The camera's id. */
    CameraDetailsPage: { id: string };
  }
}

/** A camera's details, with edit, access and delete. */
@Component({
  selector: 'page-camera-details',
  imports: [DetailsPage, IonList, DataStatusRow, Row, TranslatePipe],
  template: `
    <ui-details-page
      heading="CameraDetailsPage.cameraDetails"
      [title]="camera()?.name ?? ''"
      [edit]="edit"
      [rows]="rows()"
    >
      @if (camera(); as cam) {
        @if (can_manage_users()) {
          <ion-list>
            <ui-row
              opens="page"
              [icon]="icons.users"
              [label]="'CameraDetailsPage.manageAccess' | translate"
              [description]="'CameraDetailsPage.manageAccess2' | translate"
              (click)="manageAccess(cam)"
            />
          </ion-list>
        }
        <ion-list>
          <ui-row
            opens="action"
            kind="danger"
            [icon]="icons.delete"
            [label]="'CameraDetailsPage.deleteCamera' | translate"
            [disabled]="confirmAndSend.busy()"
            (click)="deleteCamera(cam)"
          />
        </ion-list>
      } @else if (cameras.status() !== 'loaded') {
        <ion-list><ui-data-status-row [data]="cameras" /></ion-list>
      }
    </ui-details-page>
  `,
})
export class CameraDetailsPage {
  protected readonly icons = { users: peopleOutline, delete: trashOutline };
  protected readonly confirmAndSend = confirmAndSend();
  private readonly params = pageParams('CameraDetailsPage');
  private readonly ds = inject(DataService);
  private readonly local = inject(LocalService);
  private readonly say = inject(Say);
  private readonly open = modalOpener();
  /**
   * Read once, so that requests keep using the home in which the page was opened even if the user
   * switches homes.
   */
  private readonly homeId = this.local.getCurrentHome() ?? '';
  /** Translation key of why the page closes; empty after the user has deleted the camera. */
  private readonly goneText = signal<string | undefined>(undefined);

  protected readonly cameras = cloudData<Camera[]>(
    (ok, err) => {
      // Data that is already shown is newer than the cache.
      const onAnswer: Ok<Camera[]> = (answer, origin) => {
        // An answer without an origin comes from the cache and only counts while nothing is shown.
        // Without this check, it could overwrite changes that a dialog has just written into the
        // list.
        if (origin || !this.cameras.value()) ok(answer, origin);
      };
      this.ds.background.getCameras(this.homeId, this.local.getUser()._id, onAnswer, err);
    },
    (cameras, origin) => {
      // Only the server's answer can prove that the camera is gone. A cached list may be older
      // than the camera, so its absence there is ignored.
      if (origin === 'server' && !cameras.some(this.isShownCamera))
        this.goneText.set('Gone.camera');
    },
  );
  /**
   * Undefined while nothing is loaded and when the list lacks the camera; the template then hides
   * the actions.
   */
  protected readonly camera = computed(() => this.cameras.value()?.find(this.isShownCamera));
  /**
   * Only the owner may manage access. The result is false while the camera is loading or if it has
   * no owner.
   */
  protected readonly can_manage_users = computed(() => {
    const owner = this.camera()?.owner;
    return !!owner && owner === this.local.getUser()._id;
  });

  constructor() {
    onPageEnter(() => this.cameras.load());
    onRefreshDue(() => this.cameras.load());
    const { home } = inject(HomeRecords);
    // A changed home takes precedence over the state of the camera. While goneText is undefined,
    // there is no reason to leave.
    leaveWhenGone('CameraDetailsPage', () =>
      home() === this.homeId ? this.goneText() : 'Gone.home',
    );
  }

  /**
   * A missing brand or model stays undefined and is never passed to the translation.
   */
  protected readonly rows = computed(() => {
    const { name, meta } = this.camera() ?? {};
    return [
      { label: 'CameraDetailsPage.name', value: name },
      {
        label: 'CameraDetailsPage.brand',
        value: meta?.brand && this.say.translate(toDisplayName(meta.brand)),
      },
      {
        label: 'CameraDetailsPage.model',
        value: meta?.model && this.say.translate(toDisplayName(meta.model)),
      },
    ];
  });

  protected edit = () => {
    const cam = this.camera();
    if (cam) void this.openModal(EditCameraPage, cam);
  };
  protected manageAccess = (cam: Camera) => this.openModal(CameraUsersPage, cam);

  private async openModal(component: Type<unknown>, cam: Camera) {
    // The dialog calls this with the fields that the cloud has accepted. They are merged into a
    // copy of the shown camera, so the list signal gets a new array and the computed values follow
    // without waiting for a reload.
    const saved = (changes: Partial<Camera>) => {
      const withChanges = (one: Camera) => (this.isShownCamera(one) ? { ...one, ...changes } : one);
      this.cameras.value.update((cameras) => cameras?.map(withChanges));
      this.cameras.markChanged();
    };
    await this.open({ component, componentProps: { cam, saved } });
    // Runs after the dialog has closed, whether or not anything was saved, to bring in the
    // server's state.
    this.cameras.load();
  }

  protected deleteCamera(cam: Camera) {
    // Serves a successful deletion and also a "not found" error, because a camera that no longer
    // exists has reached the state the user wanted.
    const onDeleted = () => {
      this.say.toast('CameraDetailsPage.cameraDeleted');
      this.goneText.set('');
    };
    void this.confirmAndSend(
      {
        head: 'common.areYouSure',
        text: 'CameraDetailsPage.deleteCamera2',
        ok: 'common.delete',
      },
      (ok, err) =>
        this.ds.postDeleteCamera({ camera_id: cameraId(cam), home_id: this.homeId }, ok, err),
      onDeleted,
      onNotFound(onDeleted),
    );
  }

  /**
   * Compares ids rather than objects, since every load and every merge creates new camera objects.
   */
  private readonly isShownCamera = (camera: Camera) => cameraId(camera) === this.params()?.id;
}
