/*
 * Shows a menu of two rows, one leading to the ticket list and the other to the feedback page,
 * each by pushing the page under its name.
 */
import { Component, inject } from '@angular/core';
import { chatboxEllipsesOutline, ticketOutline } from 'ionicons/icons';
import { NavService } from '../core/pages/nav.service';
import { MenuPage, MenuRow } from '../ui/menu-page';

@Component({
  selector: 'page-contact-us',
  imports: [MenuPage],
  template: `<ui-menu-page title="ContactUsPage.contactUs" [rows]="rows" />`,
})
export class ContactUsPage {
  private readonly navCtrl = inject(NavService);

  protected readonly rows: MenuRow[] = [
    {
      label: 'ContactUsPage.complain',
      icon: ticketOutline,
      // The arrow function delays the push until the row's action is called.
      action: () => this.navCtrl.push('TicketsListPage'),
    },
    {
      label: 'ContactUsPage.feedBack',
      icon: chatboxEllipsesOutline,
      action: () => this.navCtrl.push('FeedbackPage'),
    },
  ];
}
