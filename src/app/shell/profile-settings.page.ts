/*
 * Draws a menu with three rows, each of which pushes another page by name. A click on a row calls
 * an arrow function of the class, which hands a fixed page name to the navigation service. The
 * page keeps no state and loads nothing; its header leads back to the root of the settings tab.
 */
import { Component, inject } from '@angular/core';
import { IonContent } from '@ionic/angular/ion-content';
import { IonList } from '@ionic/angular/ion-list';
import { TranslatePipe } from '@ngx-translate/core';
import { cogOutline, personOutline, tvOutline } from 'ionicons/icons';
import { NavService } from '../core/pages/nav.service';
import { PageHeader } from '../ui/page-header';
import { Row } from '../ui/row';

@Component({
  selector: 'page-profile-settings',
  imports: [IonContent, IonList, PageHeader, Row, TranslatePipe],
  template: `
    <ui-page-header backTo="/app/settings" [title]="'ProfileSettingsPage.settings' | translate" />
    <ion-content>
      <ion-list>
        <ui-row
          opens="page"
          [icon]="personOutline"
          [label]="'ProfileSettingsPage.view' | translate"
          (click)="goToDisplayProfile()"
        />
        <ui-row
          opens="page"
          [icon]="cogOutline"
          [label]="'ProfileSettingsPage.prefrences' | translate"
          (click)="goToNotificationsSettings()"
        />
        <ui-row
          opens="page"
          [icon]="tvOutline"
          [label]="'DefaultsSettingsPage.title' | translate"
          (click)="goToDefaults()"
        />
      </ion-list>
    </ion-content>
  `,
})
export class ProfileSettingsPage {
  /**
   * A template can only reach members of its class, so the imported icons have to be repeated as
   * fields.
   */
  protected readonly personOutline = personOutline;
  protected readonly cogOutline = cogOutline;
  protected readonly tvOutline = tvOutline;
  private readonly navCtrl = inject(NavService);

  /**
   * This name and NotificationSettingsPage are spelled exactly like their paths in
   * settings.routes.ts, so a rename has to touch both places.
   */
  protected goToDisplayProfile = () => this.navCtrl.push('DisplayProfilePage');
  protected goToNotificationsSettings = () => this.navCtrl.push('NotificationSettingsPage');
  protected goToDefaults = () => this.navCtrl.push('DefaultsSettingsPage');
}
