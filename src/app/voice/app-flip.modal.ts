/*
 * Shows a consent modal with a cancel and an agree button, and passes the outcome to AccountLink.
 * Agreeing first sends a request through DataService and hands over its reply, or the failure if
 * the request fails; cancelling hands over an empty object. All these paths end in the same
 * private step, which turns a rejected hand-over into false instead of throwing. While the request
 * is busy, cancel is disabled and agree shows its busy state.
 */
import { Component, inject } from '@angular/core';
import { IonContent } from '@ionic/angular/ion-content';
import { TranslatePipe } from '@ngx-translate/core';
import { modalCloser } from '../core/dialogs/modal-opener';
import { Say } from '../core/dialogs/say.service';
import { exclusiveRequest, exclusiveAction } from '../core/pages/exclusive-request';
import { DataService } from '../core/rest/data.service';
import { AccountLink } from '../platform/account-link/account-link';
import { ActionButton } from '../ui/action-button';
import { Logo } from '../ui/logo';
import { ModalHeader } from '../ui/modal-header';

/**
 * Asks the user to let Google Assistant control the home, and returns the answer to Google's app.
 */
@Component({
  selector: 'page-app-flip',
  imports: [ActionButton, IonContent, Logo, ModalHeader, TranslatePipe],
  template: `
    <ui-modal-header [title]="'AppFlipPage.title' | translate" />
    <ion-content class="narrow">
      <ui-logo />
      <h2>{{ 'AppFlipPage.head' | translate }}</h2>
      <p>{{ 'AppFlipPage.links' | translate }}</p>
      <p>{{ 'AppFlipPage.enables' | translate }}</p>
      <p>{{ 'AppFlipPage.authorizes' | translate }}</p>
      <div class="button-pair">
        <ui-action-button
          kind="secondary"
          [label]="'common.cancel' | translate"
          [disabled]="linking.busy()"
          (click)="cancel()"
        />
        <ui-action-button
          [label]="'AppFlipPage.agree' | translate"
          [busy]="linking.busy()"
          (click)="agree()"
        />
      </div>
    </ion-content>
  `,
  styles: `
    ui-logo {
      justify-content: center;
      margin: 40px 0 28px;
    }
    h2 {
      margin: 0 0 var(--space-4);
      font: var(--type-page);
      text-align: center;
    }
    p {
      margin: 0 0 var(--space-3);
      color: var(--text-quiet);
      text-align: center;
      text-wrap: balance;
    }
    .button-pair {
      margin-top: var(--space-6);
    }
  `,
})
export class AppFlipPage {
  protected readonly linking = exclusiveRequest();
  private readonly ds = inject(DataService);
  private readonly link = inject(AccountLink);
  private readonly say = inject(Say);
  private readonly close = modalCloser();

  protected agree() {
    this.linking.send<unknown>(
      (ok, err) => this.ds.postGetOauthAppFlip(ok, err),
      async (reply) => {
        // A reply that has arrived can still fail to reach the other app, so the toast waits for
        // the hand-over and reports that result.
        const isAnswered = await this.answer(reply);
        this.say.toast(isAnswered ? 'AppFlipPage.answered' : 'AppFlipPage.notAnswered');
      },
      (failure) => void this.answer(failure),
    );
  }

  /**
   * The answer goes out before the modal closes. A rejected hand-over is only logged and becomes
   * false, so the modal closes in that case too.
   */
  protected readonly cancel = exclusiveAction(async () => {
    await this.answer({});
    await this.close(0);
  });

  /** Resolves to false if the answer could not be returned. */
  private answer = (value: unknown) =>
    this.link.respond(value).then(
      () => true,
      (error: unknown) => {
        console.error('The assistant was not answered', error);
        return false;
      },
    );
}
