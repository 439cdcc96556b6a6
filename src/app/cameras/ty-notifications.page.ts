import { Component, inject, signal } from '@angular/core';
import { IonContent } from '@ionic/angular/ion-content';
import { IonIcon } from '@ionic/angular/ion-icon';
import { TranslatePipe } from '@ngx-translate/core';
import { notificationsOutline, walkOutline } from 'ionicons/icons';
import { deviceListCheck } from '../core/devices/device-gone';
import { modalOpener } from '../core/dialogs/modal-opener';
import { homeRecords } from '../core/homes/home-records';
import { leaveWhenRecordGone } from '../core/homes/shown-record';
import { toggleInSet } from '../core/utils/values';
import { TyService } from '../core/cameras/ty.service';
import { TimePipe } from '../core/language/localized-time';
import { onPageEnter } from '../core/pages/on-page-enter';
import { cloudData } from '../core/pages/cloud-data';
import { onRefreshDue } from '../core/pages/refresh';
import { pageParams } from '../core/pages/page-params';
import { Phone } from '../platform/phone/phone';
import { PageHeader } from '../ui/page-header';
import { DataStatusRow } from '../ui/data-status-row';
import { AlertPicturePage } from './alert-picture.modal';
import { alertTexts, createAlertQuery, parseAlerts, CameraAlert, toAlertTime } from './alerts';

declare module '../core/pages/page-params-types' {
  interface PageParams {
    TyNotificationsPage: {
      /** Id of the device's record. */
      id: string;
      /** Its id on the camera platform. */
      devId: string | undefined;
    };
  }
}

/** Alerts of a camera or doorbell, with their pictures. */
@Component({
  selector: 'app-ty-notifications',
  imports: [IonContent, IonIcon, PageHeader, DataStatusRow, TimePipe, TranslatePipe],
  template: `
    <ui-page-header [title]="'TyNotificationsPage.title' | translate" />
    <ion-content>
      @if (alerts.value()?.length) {
        <h2 class="section-heading">{{ 'TyNotificationsPage.alerts' | translate }}</h2>
      }
      <div class="card" role="list">
        @for (alert of alerts.value(); track $index) {
          <article class="news" role="listitem">
            <header>
              <ion-icon
                aria-hidden="true"
                [icon]="alert.msgCode === 'ipc_doorbell' ? icons.bell : icons.movement"
              />
              <span>{{ alertTexts[alert.msgCode]! | translate }}</span>
              <time>{{ toAlertTime(alert) | time: 'cameraAlert' }}</time>
            </header>
            <div class="body">
              <div>
                <strong [class.unseen]="!alert.seen">{{ alert.msgTypeContent }}</strong>
                <p>{{ alert.msgContent }}</p>
              </div>
              @if (alert.attachPics && !brokenPictures().has(alert.attachPics)) {
                <button
                  type="button"
                  [attr.aria-label]="
                    'TyNotificationsPage.picture' | translate: { alert: alert.msgTypeContent }
                  "
                  (click)="openPicture(alert)"
                >
                  <img
                    alt=""
                    loading="lazy"
                    [src]="alert.attachPics"
                    (error)="hidePicture(alert)"
                  />
                </button>
              }
            </div>
          </article>
        }
        <ui-data-status-row [data]="alerts" />
      </div>
    </ion-content>
  `,
  styles: `
    h2 {
      margin-top: var(--space-2);
    }
    .card {
      overflow: hidden;
      border-radius: var(--radius-tile);
      background: var(--item-bg);
    }
    .body {
      display: flex;
      justify-content: space-between;
      gap: var(--space-3);
      padding-top: var(--space-1);
      overflow-wrap: anywhere;

      > div {
        min-width: 0;
      }
    }
    strong {
      font: var(--type-body);

      &.unseen {
        font-weight: 700;
        color: var(--text-link);
      }
    }
    p {
      margin: 0;
      font: var(--type-label);
      font-weight: 400;
      color: var(--text-quiet);
    }
    button {
      flex: 0 0 25%;
      align-self: start;
      padding: 0;
      background: none;
    }
    img {
      display: block;
      width: 100%;
      min-height: var(--touch);
      border-radius: 12px;
      object-fit: cover;
    }
  `,
})
export class TyNotificationsPage {
  protected readonly icons = { bell: notificationsOutline, movement: walkOutline };
  protected readonly alertTexts = alertTexts;
  protected readonly toAlertTime = toAlertTime;
  private readonly isListed = deviceListCheck();
  private readonly open = modalOpener();
  private readonly phone = inject(Phone);
  private readonly ty = inject(TyService);
  private readonly params = pageParams('TyNotificationsPage');
  private shownDeviceId?: string | undefined;
  /** URLs of pictures that no longer exist. */
  protected readonly brokenPictures = signal<ReadonlySet<string>>(new Set());
  protected readonly alerts = cloudData<CameraAlert[]>((ok, err) => {
    const { devId } = this.params() ?? {};
    if (!devId) return ok([]);
    const query = createAlertQuery(devId, this.phone.kind === 'ios');
    this.ty.cameraGetImagesOnMotionDetection(query, (answer) => ok(parseAlerts(answer)), err);
  });

  constructor() {
    homeRecords(['devices']);
    leaveWhenRecordGone(
      'TyNotificationsPage',
      () => 'devices',
      () => this.params()?.id,
    );
    onPageEnter(() => {
      const { devId } = this.params() ?? {};
      if (devId !== this.shownDeviceId) this.alerts.reset();
      this.shownDeviceId = devId;
      this.alerts.load();
    });
    // The camera platform's error would explain a deleted camera a second time.
    onRefreshDue(
      async () => (await this.isListed(this.params()?.id)) !== false && this.alerts.load(),
    );
  }

  protected openPicture = (alert: CameraAlert) =>
    this.open({ component: AlertPicturePage, componentProps: { alert } });

  protected hidePicture({ attachPics = '' }: CameraAlert) {
    this.brokenPictures.update((urls) => toggleInSet(urls, attachPics, true));
  }
}
