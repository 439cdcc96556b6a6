/*
 * Shows the user's name, phone number and email address, and leads to the pages that edit the
 * profile and change the password. Each entry first puts the locally stored user into the signal
 * and then asks `DataService` for a newer one, so the page has content before the answer arrives
 * and keeps it if the request fails. The edit page receives whichever user the signal holds at
 * that moment.
 */
import { Component, inject, signal } from '@angular/core';
import { IonButton } from '@ionic/angular/ion-button';
import { IonContent } from '@ionic/angular/ion-content';
import { IonList } from '@ionic/angular/ion-list';
import { IonListHeader } from '@ionic/angular/ion-list-header';
import { TranslatePipe } from '@ngx-translate/core';
import { User } from '../core/model/user';
import { NavService } from '../core/pages/nav.service';
import { DataService } from '../core/rest/data.service';
import { LocalService } from '../core/storage/local.service';
import { ActionButton } from '../ui/action-button';
import { PageHeader } from '../ui/page-header';
import { Row } from '../ui/row';

@Component({
  selector: 'page-display-profile',
  imports: [
    ActionButton,
    IonButton,
    IonContent,
    IonList,
    IonListHeader,
    PageHeader,
    Row,
    TranslatePipe,
  ],
  template: `
    <ui-page-header
      backTo="/app/settings/ProfileSettingsPage"
      [title]="'DisplayProfilePage.title' | translate"
    >
      <ion-button class="text" (click)="goToEditProfile()">{{
        'common.edit' | translate
      }}</ion-button>
    </ui-page-header>
    <ion-content>
      <ion-list>
        <ion-list-header>{{ 'DisplayProfilePage.your' | translate }}</ion-list-header>
        <ui-row [label]="'DisplayProfilePage.name' | translate" [value]="user().name ?? ''" />
        @if (!isDemo) {
          <ui-row [label]="'DisplayProfilePage.mobile' | translate" [value]="user().phone ?? ''" />
          <ui-row [label]="'DisplayProfilePage.email' | translate" [value]="user().email ?? ''" />
        }
      </ion-list>
      @if (!signsInWithGoogle) {
        <ui-action-button
          kind="other"
          [label]="'DisplayProfilePage.change' | translate"
          (click)="goToChangePassword()"
        />
      }
    </ion-content>
  `,
})
export class DisplayProfilePage {
  private readonly ds = inject(DataService);
  private readonly local = inject(LocalService);
  private readonly navCtrl = inject(NavService);

  /**
   * Evaluated once when the page is created, as is the sign-in type below; entering the page again
   * refreshes only `user`.
   */
  protected readonly isDemo = this.local.isDemoUser();
  protected readonly signsInWithGoogle = this.local.getUser().loginType === 'google';
  /**
   * Empty until the first `ionViewWillEnter`, which is why the type is `Partial` and the template
   * falls back to empty strings.
   */
  protected readonly user = signal<Partial<User>>({});

  /**
   * Ionic calls this on every entry, also on the return to a page kept in the navigation stack,
   * where a constructor would not run again. The user is thus read anew after a visit to the edit
   * page.
   */
  ionViewWillEnter() {
    this.user.set(this.local.getUser());
    this.ds.getUser(
      (user) => this.user.set(user),
      (failure) => console.info('The profile is shown as it was stored', failure),
    );
  }

  protected goToEditProfile = () => this.navCtrl.push('EditProfilePage', { user: this.user() });
  protected goToChangePassword = () => this.navCtrl.push('ChangePasswordPage');
}
