/*
 * Fills the screen with one of two notices, chosen by the server_maintenance input. During
 * maintenance the button asks the server again and closes the modal once the maintenance is over;
 * otherwise the button leads to the store and the page offers no way to close itself. The back
 * button override is switched on for as long as the page blocks the application and is released
 * just before closing.
 */
import { Component, computed, inject, input, signal } from '@angular/core';
import { IonContent } from '@ionic/angular/ion-content';
import { TranslatePipe } from '@ngx-translate/core';
import { modalCloser, setModalLabel } from '../core/dialogs/modal-opener';
import { Say } from '../core/dialogs/say.service';
import { HelpService } from '../core/utils/help.service';
import { DataService } from '../core/rest/data.service';
import { LocalService } from '../core/storage/local.service';
import { ActionButton } from '../ui/action-button';

/** Blocks the application during server maintenance, or until it is updated. */
@Component({
  selector: 'page-update',
  imports: [ActionButton, IonContent, TranslatePipe],
  template: `
    <ion-content class="narrow">
      <div class="view">
        @if (server_maintenance()) {
          <img class="drawing" src="assets/img/maintenance.svg" width="358" height="300" alt="" />
          <h1>{{ title() | translate }}</h1>
          <p class="quiet">{{ 'UpdatePage.underMaintenanceDescription' | translate }}</p>
          <ui-action-button
            [label]="'UpdatePage.retry' | translate"
            [busy]="isChecking()"
            (click)="retryMeta()"
          />
        } @else {
          <img class="drawing" src="assets/img/update.svg" width="358" height="300" alt="" />
          <h1>{{ title() | translate }}</h1>
          <p class="quiet">{{ 'UpdatePage.text' | translate }}</p>
          <ui-action-button [label]="'UpdatePage.update' | translate" (click)="help.goToStore()" />
        }
      </div>
    </ion-content>
  `,
  styles: `
    .view {
      display: flex;
      flex-direction: column;
      height: 100%;
    }
    img {
      flex: 1 1 0;
      min-height: 96px;
      object-fit: contain;
    }
    h1 {
      margin: 0 0 var(--space-2);
      font: var(--type-title);
      text-align: center;
    }
    p {
      margin: 0 0 var(--space-6);
      text-align: center;
    }
  `,
})
export class UpdatePage {
  /**
   * Arrives through the componentProps of ShellModals.openUpdate; false selects the update notice.
   */
  readonly server_maintenance = input(false);

  protected readonly help = inject(HelpService);
  protected readonly isChecking = signal(false);
  private readonly ds = inject(DataService);
  private readonly local = inject(LocalService);
  private readonly close = modalCloser();
  private readonly say = inject(Say);
  protected readonly title = computed(() =>
    this.server_maintenance() ? 'UpdatePage.underMaintenance' : 'UpdatePage.title',
  );

  constructor() {
    // Passed as a function because inputs still have their defaults while the constructor runs;
    // the title can be read once the real value is set.
    setModalLabel(() => this.say.translate(this.title()));
    this.local.setBackButtonOverride(true);
  }

  /**
   * Both callbacks reset isChecking, so the button becomes usable again whether the request
   * succeeds or fails.
   */
  protected retryMeta() {
    this.isChecking.set(true);
    this.ds.getMeta(
      (meta) => {
        this.isChecking.set(false);
        // The page stays open if the answer is empty or still reports maintenance. Number() lets 1
        // and '1' count alike; a missing field becomes NaN, which is not 1, so the page closes.
        if (!meta || Number(meta.server_maintenance) === 1) return;
        // The override outlives this page because it is kept in LocalService, so it must be undone
        // before the modal goes.
        this.local.setBackButtonOverride(false);
        void this.close();
      },
      () => this.isChecking.set(false),
    );
  }
}
