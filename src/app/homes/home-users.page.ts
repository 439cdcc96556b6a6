import { Component, computed, inject } from '@angular/core';
import { IonContent } from '@ionic/angular/ion-content';
import { IonList } from '@ionic/angular/ion-list';
import { IonListHeader } from '@ionic/angular/ion-list-header';
import { TranslatePipe } from '@ngx-translate/core';
import { Say } from '../core/dialogs/say.service';
import { HomesState } from '../core/homes/homes-state';
import { HomeMember } from '../core/model/home';
import { oneRequest } from '../core/pages/attempts';
import { NavService } from '../core/pages/nav.service';
import { onEntry } from '../core/pages/on-entry';
import { pageParams } from '../core/pages/page-params';
import { onRefreshDue } from '../core/pages/refresh';
import { DataService } from '../core/rest/data.service';
import { LocalService } from '../core/storage/local.service';
import { ActionButton } from '../ui/action-button';
import { askText } from '../ui/ask/ask-text';
import { PageHeader } from '../ui/page-header';
import { DataStatusRow } from '../ui/reading-row';
import { Row } from '../ui/row';
import { JoinRequests } from './join-requests';
import { addMember } from './members';
import { shownHome } from './shown-home';

declare module '../core/pages/page-params-types' {
  interface PageParams {
    /** The id of the home. */
    HomeUsersPage: { home: string };
  }
}

@Component({
  selector: 'page-home-users',
  imports: [
    ActionButton,
    IonContent,
    IonList,
    IonListHeader,
    PageHeader,
    DataStatusRow,
    Row,
    TranslatePipe,
  ],
  template: `
    <ui-page-header [title]="'HomeUsersPage.title' | translate" />
    <ion-content>
      @if (home(); as home) {
        @if (home.prim_user; as user) {
          <ion-list>
            <ion-list-header>{{ 'HomeUsersPage.primeUser' | translate }}</ion-list-header>
            <ui-row opens="page" [label]="user.name" (click)="goToPrimeUserDetails(home._id)" />
          </ion-list>
        }
        @if (home.other_users?.length) {
          <ion-list>
            <ion-list-header>{{ 'HomeUsersPage.otherUser' | translate }}</ion-list-header>
            @for (user of home.other_users; track user._id) {
              <ui-row
                opens="page"
                [label]="user.name"
                (click)="goToOtherUserDetails(home._id, user._id)"
              />
            }
          </ion-list>
        }
        <!-- Mostly there are none: rows to come would only flash. -->
        @if (pending().length || requests.list.status() === 'failed') {
          <ion-list>
            <ion-list-header>{{ 'HomeUsersPage.pendingUser' | translate }}</ion-list-header>
            @for (request of pending(); track request._id) {
              <ui-row
                opens="page"
                [label]="request.user.name"
                (click)="goToPendingUserDetails(request._id)"
              />
            }
            <ui-reading-row [data]="requests.list" [count]="pending().length" />
          </ion-list>
        }
        @if (isPrimeUser()) {
          <ui-action-button
            [label]="'HomeUsersPage.addUser' | translate"
            [busy]="addition.busy()"
            (click)="addUser(home._id)"
          />
        }
      }
    </ion-content>
  `,
})
export class HomeUsersPage {
  private readonly visit = pageParams('HomeUsersPage');
  protected readonly home = shownHome('HomeUsersPage', () => this.visit()?.home);
  protected readonly requests = inject(JoinRequests);
  protected readonly pending = computed(() =>
    (this.requests.list.value() ?? []).filter(({ home }) => home._id === this.visit()?.home),
  );
  protected readonly isPrimeUser = computed(() => {
    const prime = this.home()?.prim_user;
    return !!prime && prime._id === this.local.getUser()._id;
  });
  protected readonly addition = oneRequest();
  private readonly ds = inject(DataService);
  private readonly local = inject(LocalService);
  private readonly homes = inject(HomesState);
  private readonly navCtrl = inject(NavService);
  private readonly say = inject(Say);
  private readonly askText = askText();

  constructor() {
    onEntry(() => this.requests.renew());
    onRefreshDue(() => this.requests.renew());
  }

  protected goToPrimeUserDetails = (home: string) =>
    this.navCtrl.push('PrimeUserDetailsPage', { home });
  protected goToOtherUserDetails = (home: string, member: string) =>
    this.navCtrl.push('OtherUserDetailsPage', { home, member });
  protected goToPendingUserDetails = (request: string) =>
    this.navCtrl.push('PendingUserDetailsPage', { request });

  protected async addUser(home: string) {
    const user = await this.askText({
      head: 'HomeUsersPage.addUserTo',
      text: 'HomeUsersPage.enterDetails',
      placeholder: 'HomeUsersPage.placeholder',
      keyboard: 'email',
      ok: 'common.add',
    });
    if (user === undefined) return;
    if (!user) return this.say.alert('HomeUsersPage.invalid', 'HomeUsersPage.invalidDetails');
    this.addition.send<{ user_data: HomeMember }>(
      (ok, err) => this.ds.postAddUserToHome({ home, user }, ok, err),
      ({ user_data }) => {
        this.say.alert('HomeUsersPage.success', 'HomeUsersPage.added');
        addMember(this.homes, home, user_data);
      },
    );
  }
}
