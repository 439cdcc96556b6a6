import { Component, inject } from '@angular/core';
import { IonButton } from '@ionic/angular/ion-button';
import { IonContent } from '@ionic/angular/ion-content';
import { IonList } from '@ionic/angular/ion-list';
import { IonListHeader } from '@ionic/angular/ion-list-header';
import { TranslatePipe } from '@ngx-translate/core';
import { User } from '../../core/model/user';
import { NavService } from '../../core/pages/nav.service';
import { onEntry } from '../../core/pages/on-entry';
import { reading } from '../../core/pages/reading';
import { DataService } from '../../core/rest/data.service';
import { LocalService } from '../../core/storage/local.service';
import { ActionButton } from '../../ui/action-button';
import { PageHeader } from '../../ui/page-header';
import { ReadingRow } from '../../ui/reading-row';
import { Row } from '../../ui/row';

@Component({
  selector: 'page-display-profile',
  imports: [
    ActionButton,
    IonButton,
    IonContent,
    IonList,
    IonListHeader,
    PageHeader,
    ReadingRow,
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
        @if (user.value(); as user) {
          <ui-row [label]="'DisplayProfilePage.name' | translate" [value]="user.name ?? ''" />
          @if (!isDemo) {
            <ui-row [label]="'DisplayProfilePage.mobile' | translate" [value]="user.phone ?? ''" />
            <ui-row [label]="'DisplayProfilePage.email' | translate" [value]="user.email ?? ''" />
          }
        } @else {
          <ui-reading-row [of]="user" />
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

  protected readonly isDemo = this.local.isDemoUser();
  protected readonly signsInWithGoogle = this.local.getUser().loginType === 'google';
  protected readonly user = reading<Partial<User>>((ok, err) => this.ds.getUser(ok, err, false));

  constructor() {
    onEntry(() => {
      // As it was stored, until the cloud has answered.
      const known = this.local.getUser();
      if (known.name) this.user.value.set(known);
      this.user.load();
    });
  }

  protected goToEditProfile() {
    const user = this.user.value();
    if (user) void this.navCtrl.push('EditProfilePage', { user });
  }
  protected goToChangePassword = () => this.navCtrl.push('ChangePasswordPage');
}
