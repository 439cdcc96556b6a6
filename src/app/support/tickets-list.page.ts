/*
 * Shows the user's tickets and leads to their details, their feedback form and the page that
 * creates one. The data belongs to the shared `Tickets` service; this page only triggers loads and
 * renders the result. Loads run when the page is entered, when a refresh is due and after the
 * details were open. As the service keeps its list, a later load runs while the earlier tickets
 * are still on display.
 */
import { Component, inject } from '@angular/core';
import { IonContent } from '@ionic/angular/ion-content';
import { IonItem } from '@ionic/angular/ion-item';
import { IonList } from '@ionic/angular/ion-list';
import { IonListHeader } from '@ionic/angular/ion-list-header';
import { TranslatePipe } from '@ngx-translate/core';
import { modalOpener } from '../core/dialogs/modal-opener';
import { Ticket } from '../core/model/support';
import { NavService } from '../core/pages/nav.service';
import { onPageEnter } from '../core/pages/on-page-enter';
import { onRefreshDue } from '../core/pages/refresh';
import { ActionButton } from '../ui/action-button';
import { FloatingButton } from '../ui/floating-button';
import { EmptyState } from '../ui/empty-state';
import { PageHeader } from '../ui/page-header';
import { DataStatusRow } from '../ui/data-status-row';
import { TicketDetailsPage } from './ticket-details.modal';
import { TicketFeedbackPage } from './ticket-feedback.modal';
import { titleText } from './issue-table';
import { TicketLine } from './ticket-line';
import { Tickets } from './tickets.service';

/**
 * The template tells three states apart: a filled list, an empty one with its own message, and an
 * undefined one, for which the status row stands in. The button for a new ticket floats over a
 * filled list; otherwise it is inline and hidden during loading. A row offers feedback only if its
 * ticket is completed and has no `ratings`.
 */
@Component({
  selector: 'page-tickets-list',
  imports: [
    ActionButton,
    FloatingButton,
    EmptyState,
    IonContent,
    IonItem,
    IonList,
    IonListHeader,
    PageHeader,
    DataStatusRow,
    TicketLine,
    TranslatePipe,
  ],
  template: `
    <ui-page-header
      [title]="'TicketsListPage.tickets' | translate"
      backTo="/app/settings/ContactUsPage"
    />
    <ion-content>
      @let list = tickets.value();
      @if (list?.length) {
        <ion-list>
          <ion-list-header>{{ 'TicketsListPage.all' | translate }}</ion-list-header>
          @for (ticket of list; track ticket._id) {
            <ion-item button [detail]="true" (click)="goToDetails(ticket)">
              <div class="ticket">
                <b>{{ titleText(ticket.title) | translate }}</b>
                <p class="quiet">
                  <bdi>{{ ticket.customer_comments }}</bdi>
                </p>
                <support-ticket-line [ticket]="ticket" />
              </div>
            </ion-item>
            @if (ticket.status === 'completed' && !ticket.ratings) {
              <div class="rate">
                <ui-action-button
                  kind="secondary"
                  [label]="'TicketsListPage.provide' | translate"
                  (click)="goToFeedback(ticket)"
                />
              </div>
            }
          }
        </ion-list>
        <ui-floating-button
          slot="fixed"
          [label]="'TicketsListPage.new' | translate"
          (click)="goToCreate()"
        />
      } @else {
        @if (list) {
          <ui-empty-state [heading]="'TicketsListPage.noActive' | translate" />
        } @else {
          <ion-list><ui-data-status-row [data]="tickets" /></ion-list>
        }
        @if (tickets.status() !== 'loading') {
          <ui-action-button [label]="'TicketsListPage.new' | translate" (click)="goToCreate()" />
        }
      }
    </ion-content>
  `,
  styles: `
    .ticket {
      flex: 1;
      min-width: 0;
      padding: 6px 0;
    }
    b {
      display: block;
      font-weight: 600;
      overflow-wrap: anywhere;
    }
    p {
      margin: 2px 0 6px;
      font: var(--type-small);
      overflow-wrap: anywhere;
    }
    /* It belongs to the row above it. */
    ion-item:has(+ .rate) {
      --inner-border-width: 0;
      --border-radius: var(--row-top, 0) var(--row-top, 0) 0 0;
    }
    .rate {
      display: flow-root;
      padding: 0 var(--space-4);
      border-radius: 0 0 var(--row-bottom, 0) var(--row-bottom, 0);
      background: var(--item-bg);

      &:not(:last-child)::after {
        display: block;
        margin-inline-end: calc(-1 * var(--space-4));
        border-bottom: 1px solid var(--hairline);
        content: '';
      }
    }
  `,
})
export class TicketsListPage {
  private readonly navCtrl = inject(NavService);
  private readonly open = modalOpener();

  /**
   * Templates reach only members of the class, so the imported function is exposed as a field.
   */
  protected readonly titleText = titleText;
  /**
   * This is the service's own object and not a copy, so a ticket passed to `Tickets.add` appears
   * here without a new load.
   */
  protected readonly tickets = inject(Tickets).list;

  constructor() {
    // The first load uses the normal request. Once the list has a value, even an empty array, the
    // service switches to its background variant.
    onPageEnter(() => this.tickets.load());
    onRefreshDue(() => this.tickets.load());
  }

  protected async goToDetails(ticket: Ticket) {
    await this.open({ component: TicketDetailsPage, componentProps: { ticket } });
    // Runs only after `open` has settled, so that the list picks up what changed in the meantime.
    // The promise of `load` isn't awaited.
    this.tickets.load();
  }

  /**
   * Hands over the id alone. The property has to be called `ticket_id`, because `componentProps`
   * are matched to the modal's inputs by name.
   */
  protected goToFeedback = ({ _id: ticket_id }: Ticket) =>
    this.open({ component: TicketFeedbackPage, componentProps: { ticket_id } });

  protected goToCreate = () => this.navCtrl.push('CreateTicketPage', {});
}
