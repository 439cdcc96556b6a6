import { inject, Service } from '@angular/core';
import { EventsService } from '../core/events.service';
import { Ticket } from '../core/model/support';
import { cloudData } from '../core/pages/cloud-data';
import { DataService } from '../core/rest/data.service';

/** The user's tickets, shared by the pages that list and create them. */
@Service()
export class Tickets {
  private readonly ds = inject(DataService);

  readonly list = cloudData<Ticket[]>((ok, err) => {
    if (this.list.value()) this.ds.background.getAllTickets(ok, err);
    else this.ds.getAllTickets(ok, err);
  });

  constructor() {
    // The next user has other tickets.
    inject(EventsService).subscribe('signed-in', () => this.list.reset());
  }

  /** Adds a ticket that was just created; pending responses may not contain it. */
  add(ticket: Ticket) {
    this.list.value.update((all) => all && [...all, ticket]);
    this.list.markChanged();
  }
}
