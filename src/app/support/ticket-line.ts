/*
 * Renders one line of facts about a ticket, leaving out each part that has no value. The status
 * goes through `statusTexts` to a translation key, and the date through the time pipe; each brings
 * its own separator, so none is left dangling.
 */
import { Component, computed, input } from '@angular/core';
import { IonIcon } from '@ionic/angular/ion-icon';
import { TranslatePipe } from '@ngx-translate/core';
import { timeOutline } from 'ionicons/icons';
import { TimePipe } from '../core/language/localized-time';
import { Ticket } from '../core/model/support';

/**
 * The `Partial` type makes a lookup possibly undefined, so that code has to allow for a status
 * without a text.
 */
const statusTexts: Partial<Record<string, string>> = {
  pending: 'TicketLine.pending',
  in_process: 'TicketLine.inProcess',
  completed: 'TicketLine.completed',
};

/** Shows a ticket's number, status and date. */
@Component({
  selector: 'support-ticket-line',
  imports: [IonIcon, TimePipe, TranslatePipe],
  template: `
    <span>#{{ ticket().ticket_number }}</span>
    @if (status(); as status) {
      <span aria-hidden="true">{{ ' • ' }}</span>
      <b>{{ status | translate }}</b>
    }
    @if (ticket().createdAt | time: 'date'; as created) {
      <span aria-hidden="true">{{ ' • ' }}</span>
      <time><ion-icon aria-hidden="true" [icon]="timeOutline" /> {{ created }}</time>
    }
  `,
  styles: `
    :host {
      display: flex;
      flex-wrap: wrap;
      align-items: center;
      column-gap: 6px;
      font: var(--type-small);
      color: var(--text-quiet);
    }
    b {
      font-weight: 600;
      color: var(--text);
    }
    time {
      display: flex;
      align-items: center;
      gap: 6px;
    }
    ion-icon {
      font-size: 15px;
    }
  `,
})
export class TicketLine {
  readonly ticket = input.required<Partial<Ticket>>();

  protected readonly timeOutline = timeOutline;
  /**
   * 'in_process' gives 'TicketLine.inProcess'. A missing or unlisted status gives undefined, and
   * the template then hides both the text and its separator.
   */
  protected readonly status = computed(() => statusTexts[this.ticket().status ?? '']);
}
