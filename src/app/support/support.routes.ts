import { pages } from '../core/pages/pages';

export const supportPages = pages({
  SupportMainPage: () => import('./support-main.page'),
  ContactUsPage: () => import('./contact-us.page'),
  TicketsListPage: () => import('./tickets-list.page'),
  CreateTicketPage: () => import('./create-ticket.page'),
});
