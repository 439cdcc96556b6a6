import { inject, Service } from '@angular/core';
import { EventsService } from '../core/events.service';
import { Ticket } from '../core/model/support';
import { cloudData } from '../core/pages/cloud-data';
import { DataService } from '../core/rest/data.service';

/** The user's tickets, for the list that shows them and for whoever creates one. */
@Service()
export class Tickets {
  private readonly ds = inject(DataService);

  readonly list = cloudData<Ticket[]>((ok, err) => {
    if (this.list.value()) this.ds.background.getAllTickets(ok, err);
    else this.ds.getAllTickets(ok, err);
  });

  constructor() {
    // They are the user's own.
    inject(EventsService).subscribe('signed-in', () => this.list.reset());
  }

  /** The cloud has accepted it; an answer under way may not know of it. */
  add(ticket: Ticket) {
    this.list.value.update((all) => all && [...all, ticket]);
    this.list.markChanged();
  }
}
