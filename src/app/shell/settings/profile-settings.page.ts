/*
 * Describes the profile settings menu as data and leaves the drawing to the shared menu page. Each
 * row joins a label key, an icon and a function that pushes a page by name.
 */
import { Component, inject } from '@angular/core';
import { cogOutline, personOutline, tvOutline } from 'ionicons/icons';
import { NavService } from '../../core/pages/nav.service';
import { MenuPage, MenuRow } from '../../ui/menu-page';

@Component({
  selector: 'page-profile-settings',
  imports: [MenuPage],
  template: `<ui-menu-page title="ProfileSettingsPage.settings" [rows]="rows" />`,
})
export class ProfileSettingsPage {
  private readonly navCtrl = inject(NavService);

  protected goToDisplayProfile = () => this.navCtrl.push('DisplayProfilePage');
  protected goToNotificationsSettings = () => this.navCtrl.push('NotificationSettingsPage');
  protected goToDefaults = () => this.navCtrl.push('DefaultsSettingsPage');

  /**
   * Has to stay below the three functions: fields are initialised from top to bottom, and an
   * earlier list would store undefined as its actions.
   */
  protected readonly rows: MenuRow[] = [
    {
      label: 'ProfileSettingsPage.view',
      icon: personOutline,
      action: this.goToDisplayProfile,
    },
    {
      label: 'ProfileSettingsPage.prefrences',
      icon: cogOutline,
      action: this.goToNotificationsSettings,
    },
    { label: 'DefaultsSettingsPage.title', icon: tvOutline, action: this.goToDefaults },
  ];
}
