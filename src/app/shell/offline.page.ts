/*
 * Covers the screen with a retry panel and, when a session token exists, a button for going into
 * offline mode. It ends in one of two ways: the cloud's online signal turns true, or the user
 * picks offline mode. Both go through one dismissal that raises a flag before it waits, so a
 * connection that returns during the user's own dismissal neither closes the modal twice nor shows
 * the toast.
 */
import { Component, DestroyRef, effect, inject } from '@angular/core';
import { IonContent } from '@ionic/angular/ion-content';
import { TranslatePipe } from '@ngx-translate/core';
import { modalCloser } from '../core/dialogs/modal-opener';
import { Say } from '../core/dialogs/say.service';
import { EventsService } from '../core/events.service';
import { CloudConnection } from '../core/rest/cloud-connection';
import { LocalService } from '../core/storage/local.service';
import { ActionButton } from '../ui/action-button';
import { RetryPanel } from '../ui/retry-panel';

/** Covers the application while the cloud cannot be reached; closes itself when it is back. */
@Component({
  selector: 'page-offline',
  imports: [ActionButton, IonContent, RetryPanel, TranslatePipe],
  template: `
    <ion-content class="narrow">
      <ui-retry-panel [label]="'OfflinePage.retry' | translate">
        @if (hasSession) {
          <ui-action-button
            kind="secondary"
            [label]="'OfflinePage.offlineMode' | translate"
            (click)="goOffline()"
          />
        }
      </ui-retry-panel>
    </ion-content>
  `,
})
export class OfflinePage {
  private readonly cloud = inject(CloudConnection);
  private readonly events = inject(EventsService);
  private readonly local = inject(LocalService);
  private readonly say = inject(Say);
  private readonly close = modalCloser();
  /**
   * Set once and not reset, as an instance closes a single time.
   */
  private isClosing = false;

  protected readonly hasSession = !!this.local.getToken();

  constructor() {
    effect(() => this.cloud.online() && this.closeWhenOnline());
    // The override lasts as long as this component, and the destroy hook takes it back however the
    // page is closed.
    this.local.setBackButtonOverride(true);
    inject(DestroyRef).onDestroy(() => this.local.setBackButtonOverride(false));
  }

  protected async goOffline() {
    // Listeners of the event run after the modal's closing has been awaited.
    await this.dismiss();
    this.events.publish('wubo_internet', 'go_offline');
  }

  private closeWhenOnline() {
    if (this.isClosing) return;
    void this.dismiss();
    this.say.toast('OfflinePage.onlineText');
  }

  private async dismiss() {
    this.isClosing = true;
    await this.close(0);
  }
}
