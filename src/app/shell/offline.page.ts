import { Component, DestroyRef, inject } from '@angular/core';
import { IonContent } from '@ionic/angular/ion-content';
import { TranslatePipe, TranslateService } from '@ngx-translate/core';
import { modalCloser } from '../core/dialogs/modal-opener';
import { ToastService } from '../core/dialogs/toast.service';
import { EventsService } from '../core/events.service';
import { whileAlive } from '../core/pages/while-shown';
import { DataService } from '../core/rest/data.service';
import { LocalService } from '../core/storage/local.service';
import { ActionButton } from '../ui/action-button';
import { RetryPanel } from '../ui/retry-panel';

const lookAgainMs = 5000;

/** Covers the application while the cloud is away, and goes by itself when it is back. */
@Component({
  selector: 'page-offline',
  imports: [ActionButton, IonContent, RetryPanel, TranslatePipe],
  template: `
    <ion-content class="narrow">
      <ui-retry-panel [label]="'OfflinePage.retry' | translate" (reached)="returnOnline()">
        @if (hasSession) {
          <ui-action-button
            kind="other"
            [label]="'OfflinePage.offlineMode' | translate"
            (click)="goOffline()"
          />
        }
      </ui-retry-panel>
    </ion-content>
  `,
})
export class OfflinePage {
  private readonly ds = inject(DataService);
  private readonly events = inject(EventsService);
  private readonly local = inject(LocalService);
  private readonly close = modalCloser();
  private readonly toast = inject(ToastService);
  private readonly translate = inject(TranslateService);
  private left = false;

  protected readonly hasSession = !!this.local.getToken();

  constructor() {
    whileAlive('wubo_internet', (status) => status === 'online' && this.returnOnline());
    const timer = setInterval(() => void this.ds.ping(), lookAgainMs);
    this.local.setBackButtonOverride(true);
    inject(DestroyRef).onDestroy(() => {
      clearInterval(timer);
      this.local.setBackButtonOverride(false);
    });
  }

  /** When a single answer was lost, the next one may have come before this page could hear of it. */
  ionViewDidEnter() {
    if (this.local.getInternetStatus() === 'online') this.returnOnline();
  }

  protected returnOnline() {
    if (this.left) return;
    void this.dismiss();
    void this.toast.bottomToast_Short(this.translate.instant('OfflinePage.onlineText') as string);
  }

  protected async goOffline() {
    await this.dismiss();
    this.events.publish('wubo_internet', 'go_offline');
  }

  private async dismiss() {
    this.left = true;
    await this.close(0);
  }
}
