/*
 * Shows a menu with one row per assistant. Tapping a row runs its action, which opens that
 * assistant's settings page as a modal through the one opener the page holds.
 */
import { Component } from '@angular/core';
import { logoAmazon, logoGoogle } from 'ionicons/icons';
import { modalOpener } from '../core/dialogs/modal-opener';
import { MenuPage, MenuRow } from '../ui/menu-page';
import { SettingsAlexaPage } from './settings-alexa.modal';
import { SettingsGooglePage } from './settings-google.modal';

/** Lists the supported voice assistants. */
@Component({
  selector: 'page-all-accounts',
  imports: [MenuPage],
  template: `<ui-menu-page title="AllAccountsPage.title" [rows]="rows" />`,
})
export class AllAccountsPage {
  private readonly open = modalOpener();
  protected openGoogle = () => this.open({ component: SettingsGooglePage });
  protected openAlexa = () => this.open({ component: SettingsAlexaPage });

  /**
   * The rows take the two handlers while the fields are initialised, so this field has to stay
   * below them.
   */
  protected readonly rows: MenuRow[] = [
    { label: 'AllAccountsPage.google', icon: logoGoogle, action: this.openGoogle },
    { label: 'AllAccountsPage.alexa', icon: logoAmazon, action: this.openAlexa },
  ];
}
