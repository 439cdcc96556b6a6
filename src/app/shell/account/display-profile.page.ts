import { Component, computed, inject } from '@angular/core';
import { TranslatePipe } from '@ngx-translate/core';
import { NavService } from '../../core/pages/nav.service';
import { onPageEnter } from '../../core/pages/on-page-enter';
import { onRefreshDue } from '../../core/pages/refresh';
import { LocalService } from '../../core/storage/local.service';
import { ActionButton } from '../../ui/action-button';
import { DetailsPage } from '../../ui/details-page';
import { DataStatusRow } from '../../ui/data-status-row';
import { Profile } from './profile';

@Component({
  selector: 'page-display-profile',
  imports: [ActionButton, DetailsPage, DataStatusRow, TranslatePipe],
  template: `
    <ui-details-page
      backTo="/app/settings/ProfileSettingsPage"
      heading="DisplayProfilePage.your"
      [title]="'DisplayProfilePage.title' | translate"
      [rows]="rows()"
      [edit]="goToEditProfile"
    >
      <ui-data-status-row [data]="user" />
      @if (!signsInWithGoogle) {
        <ui-action-button
          kind="secondary"
          [label]="'DisplayProfilePage.change' | translate"
          (click)="goToChangePassword()"
        />
      }
    </ui-details-page>
  `,
})
export class DisplayProfilePage {
  private readonly local = inject(LocalService);
  private readonly navCtrl = inject(NavService);
  private readonly profile = inject(Profile);

  private readonly isDemo = this.local.isDemoUser();
  protected readonly signsInWithGoogle = this.local.getUser().loginType === 'google';
  protected readonly user = this.profile.user;
  protected readonly rows = computed(() => {
    const user = this.user.value();
    if (!user) return [];
    const { name = '', phone = '', email = '' } = user;
    const addresses = [
      { label: 'DisplayProfilePage.mobile', value: phone },
      { label: 'DisplayProfilePage.email', value: email },
    ];
    return [{ label: 'DisplayProfilePage.name', value: name }, ...(this.isDemo ? [] : addresses)];
  });

  constructor() {
    onPageEnter(() => this.profile.refresh());
    onRefreshDue(() => this.user.load());
  }

  protected goToEditProfile = () => {
    if (this.user.value()) void this.navCtrl.push('EditProfilePage');
  };
  protected goToChangePassword = () => this.navCtrl.push('ChangePasswordPage');
}
