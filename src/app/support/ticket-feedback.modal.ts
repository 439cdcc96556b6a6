/*
 * Asks for one to five stars and an optional message, and sends them as the feedback of one
 * ticket. The stars write to `rating`, which also decides whether the submit button exists, so
 * `submit` can't run from the template before a star is chosen. Requests go through `sending`,
 * whose `busy` state the button shows. The modal closes with 0 from the header as well as from the
 * callbacks here.
 */
import { Component, inject, input, signal } from '@angular/core';
import { IonContent } from '@ionic/angular/ion-content';
import { IonIcon } from '@ionic/angular/ion-icon';
import { IonList } from '@ionic/angular/ion-list';
import { IonListHeader } from '@ionic/angular/ion-list-header';
import { TranslatePipe } from '@ngx-translate/core';
import { star, starOutline } from 'ionicons/icons';
import { modalCloser } from '../core/dialogs/modal-opener';
import { onNotFound } from '../core/model/http-error';
import { DataService } from '../core/rest/data.service';
import { ActionButton } from '../ui/action-button';
import { ModalHeader } from '../ui/modal-header';
import { TextArea } from '../ui/text-area';
import { feedbackOnce } from './feedback-once';

/** Rates how a ticket was resolved. */
@Component({
  selector: 'page-ticket-feedback',
  imports: [
    ActionButton,
    IonContent,
    IonIcon,
    IonList,
    IonListHeader,
    ModalHeader,
    TextArea,
    TranslatePipe,
  ],
  template: `
    <ui-modal-header [title]="'TicketFeedbackPage.title' | translate" [result]="0" />
    <ion-content class="narrow">
      <ion-list>
        <ion-list-header>{{ 'TicketFeedbackPage.feedBack' | translate }}</ion-list-header>
        <div class="rating">
          <span id="overall"
            >{{ 'TicketFeedbackPage.overAllRating' | translate }}
            <span class="required" aria-hidden="true">*</span></span
          >
          <div role="group" aria-labelledby="overall">
            @for (count of [1, 2, 3, 4, 5]; track count) {
              <button
                type="button"
                [attr.aria-label]="'TicketFeedbackPage.stars' | translate: { count }"
                [attr.aria-pressed]="count === rating()"
                [class.filled]="count <= rating()"
                (click)="rating.set(count)"
              >
                <ion-icon aria-hidden="true" [icon]="count <= rating() ? star : starOutline" />
              </button>
            }
          </div>
        </div>
        <ui-text-area [label]="'TicketFeedbackPage.message' | translate" [(value)]="message" />
      </ion-list>
      @if (rating()) {
        <ui-action-button
          [label]="'common.submit' | translate"
          [busy]="sending.busy()"
          (click)="submit()"
        />
      }
    </ion-content>
  `,
  styles: `
    .rating {
      padding: var(--space-4) var(--space-4) var(--space-2);
      border-radius: var(--radius-tile) var(--radius-tile) 0 0;
      background: var(--item-bg);
    }
    .required {
      color: var(--danger);
    }
    [role='group'] {
      display: flex;
      margin: var(--space-1) -8px 0;
    }
    button {
      width: 48px;
      height: 48px;
      padding: 0;
      background: none;
      font-size: 28px;
      color: var(--text-quiet);

      &.filled {
        color: var(--surface-lit);
      }
    }
  `,
})
export class TicketFeedbackPage {
  /**
   * A required input throws when it is read before Angular has set it, so it is read inside
   * functions and not directly in a field initializer.
   */
  readonly ticket_id = input.required<string>();

  protected readonly star = star;
  protected readonly starOutline = starOutline;
  /**
   * 0 means that no star is chosen yet. With 3, the stars 1 to 3 are filled, but only the third is
   * marked as pressed.
   */
  protected readonly rating = signal(0);
  /**
   * May stay empty: nothing here checks it, and it is sent as it is.
   */
  protected readonly message = signal('');
  private readonly ds = inject(DataService);
  private readonly close = modalCloser();
  /**
   * The first function fetches the ticket and reports whether it already has a rating; a missing
   * or zero `ratings` counts as not rated. The second closes the modal.
   */
  protected readonly sending = feedbackOnce(
    (ds, ok, err) => ds.getOneTicket(this.ticket_id(), ({ ratings }) => ok(!!ratings), err),
    () => this.close(0),
  );

  protected submit() {
    // Built before `send`, so stars or text that change while the request runs don't alter what is
    // sent.
    const body = { ticket_no: this.ticket_id(), rating: this.rating(), message: this.message() };
    this.sending.send(
      (ok, err) => this.ds.postSendTicketFeedback(body, ok, err),
      'TicketFeedbackPage.thanks',
      (failure) => {
        console.info('The ticket was not rated', failure);
        // `onNotFound` returns a handler, which is called here with the failure at once. Its
        // callback closes the modal, as a ticket that is gone can't be rated.
        onNotFound(() => this.close(0))(failure);
      },
    );
  }
}
