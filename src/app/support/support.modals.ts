/*
 * Imports the code of a modal when it is opened, which keeps it out of the code loaded with this
 * service, and then passes the ticket's id to it as an input.
 */
import { Service } from '@angular/core';
import { modalOpener } from '../core/dialogs/modal-opener';

/** Opens the modals of tickets; calls resolve when the modal is closed. */
@Service()
export class SupportModals {
  private readonly open = modalOpener();

  async openTicket(ticket_id: string | undefined) {
    const { TicketDetailsPage } = await import('./ticket-details.modal');
    await this.open({ component: TicketDetailsPage, componentProps: { ticket_id } });
  }

  async openTicketFeedback(ticket_id: string | undefined) {
    const { TicketFeedbackPage } = await import('./ticket-feedback.modal');
    await this.open({ component: TicketFeedbackPage, componentProps: { ticket_id } });
  }
}
