/*
 * Shows the help menu by handing two rows to `ui-menu-page`, which gets the labels as translation
 * keys.
 */
import { Component, inject } from '@angular/core';
import { helpCircleOutline, schoolOutline } from 'ionicons/icons';
import { Say } from '../core/dialogs/say.service';
import { NavService } from '../core/pages/nav.service';
import { MenuPage, MenuRow } from '../ui/menu-page';

@Component({
  selector: 'page-support-main',
  imports: [MenuPage],
  template: `
    <ui-menu-page title="SupportMainPage.help" heading="SupportMainPage.support" [rows]="rows" />
  `,
})
export class SupportMainPage {
  private readonly navCtrl = inject(NavService);
  private readonly say = inject(Say);

  protected readonly rows: MenuRow[] = [
    {
      label: 'SupportMainPage.faq',
      icon: helpCircleOutline,
      // Runs when the row is chosen; the arrow function keeps `this` bound to the page.
      action: () => this.navCtrl.push('FaqCategoriesPage'),
    },
    {
      label: 'SupportMainPage.tutorial',
      icon: schoolOutline,
      opens: 'action',
      // Leads to no page: the row just shows a toast, and is marked with `opens: 'action'`.
      action: () => this.say.toast('SupportMainPage.comingSoon'),
    },
  ];
}
