import { Component, computed, inject } from '@angular/core';
import { IonButton } from '@ionic/angular/ion-button';
import { IonContent } from '@ionic/angular/ion-content';
import { IonList } from '@ionic/angular/ion-list';
import { IonListHeader } from '@ionic/angular/ion-list-header';
import { TranslatePipe } from '@ngx-translate/core';
import { peopleOutline, trashOutline } from 'ionicons/icons';
import { confirmThen } from '../core/dialogs/confirm-then';
import { modalOpener } from '../core/dialogs/modal-opener';
import { Say } from '../core/dialogs/say.service';
import { cameraId } from '../core/help/own-id';
import { Camera } from '../core/model/camera';
import { leaving } from '../core/pages/leaving';
import { visitOf } from '../core/pages/visit';
import { whileAlive } from '../core/pages/while-shown';
import { DataService } from '../core/rest/data.service';
import { LocalService } from '../core/storage/local.service';
import { PageHeader } from '../ui/page-header';
import { Row } from '../ui/row';
import { CameraUsersPage } from './camera-users.modal';
import { EditCameraPage } from './edit-camera.modal';

declare module '../core/pages/page-records' {
  interface PageRecords {
    CameraDetailsPage: { cam: Camera };
  }
}

/** What a camera is, with the ways to change, share and delete it. */
@Component({
  selector: 'page-camera-details',
  imports: [IonButton, IonContent, IonList, IonListHeader, PageHeader, Row, TranslatePipe],
  template: `
    @let cam = visit()?.cam;
    <ui-page-header [title]="cam?.name ?? ''">
      @if (cam) {
        <ion-button class="text" (click)="edit(cam)">{{ 'common.edit' | translate }}</ion-button>
      }
    </ui-page-header>
    <ion-content>
      @if (cam) {
        <ion-list>
          <ion-list-header>{{ 'CameraDetailsPage.cameraDetails' | translate }}</ion-list-header>
          <ui-row [label]="'CameraDetailsPage.name' | translate" [value]="cam.name" />
          <ui-row [label]="'CameraDetailsPage.brand' | translate" [value]="cam.meta?.brand" />
          <ui-row [label]="'CameraDetailsPage.model' | translate" [value]="cam.meta?.model" />
        </ion-list>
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
            [disabled]="confirmThen.busy()"
            (click)="deleteCamera(cam)"
          />
        </ion-list>
      }
    </ion-content>
  `,
})
export class CameraDetailsPage {
  protected readonly icons = { users: peopleOutline, delete: trashOutline };
  protected readonly visit = visitOf('CameraDetailsPage');
  protected readonly confirmThen = confirmThen();
  private readonly ds = inject(DataService);
  private readonly local = inject(LocalService);
  private readonly say = inject(Say);
  private readonly open = modalOpener();
  private readonly leave = leaving('CameraDetailsPage');
  private readonly home = this.local.getCurrentHome() ?? '';

  protected readonly can_manage_users = computed(() => {
    const owner = this.visit()?.cam.owner;
    return !!owner && owner === this.local.getUser()._id;
  });

  constructor() {
    let isOver = false;
    // Rooms and users of another home would be offered for this camera.
    whileAlive('__entered_home', () => {
      if (isOver || this.local.getCurrentHome() === this.home) return;
      isOver = true;
      this.leave();
    });
  }

  protected edit(cam: Camera) {
    const saved = () => this.visit.update((known) => known);
    return this.open({ component: EditCameraPage, componentProps: { cam, saved } });
  }

  protected manageAccess = (cam: Camera) =>
    this.open({ component: CameraUsersPage, componentProps: { cam } });

  protected deleteCamera(cam: Camera) {
    void this.confirmThen(
      {
        head: 'common.areYouSure',
        text: 'CameraDetailsPage.deleteCamera2',
        ok: 'common.delete',
      },
      (ok, err) =>
        this.ds.postDeleteCamera({ camera_id: cameraId(cam), home_id: this.home }, ok, err),
      () => {
        this.say.toast('CameraDetailsPage.cameraDeleted');
        return this.leave();
      },
    );
  }
}
