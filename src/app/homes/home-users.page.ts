import { Component, computed, inject } from '@angular/core';
import { IonContent } from '@ionic/angular/ion-content';
import { IonList } from '@ionic/angular/ion-list';
import { IonListHeader } from '@ionic/angular/ion-list-header';
import { TranslatePipe } from '@ngx-translate/core';
import { Say } from '../core/dialogs/say.service';
import { HomesState } from '../core/homes/homes-state';
import { Home, HomeMember, JoinRequest } from '../core/model/home';
import { oneRequest } from '../core/pages/attempts';
import { NavService } from '../core/pages/nav.service';
import { onEntry } from '../core/pages/on-entry';
import { reading } from '../core/pages/reading';
import { DataService } from '../core/rest/data.service';
import { LocalService } from '../core/storage/local.service';
import { ActionButton } from '../ui/action-button';
import { askText } from '../ui/ask/ask-text';
import { PageHeader } from '../ui/page-header';
import { ReadingRow } from '../ui/reading-row';
import { Row } from '../ui/row';
import { addMember, membersOf } from './members';
import { visitedHome } from './visited-home';

declare module '../core/pages/page-records' {
  interface PageRecords {
    HomeUsersPage: { home: Home };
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
    ReadingRow,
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
            <ui-row opens="page" [label]="user.name" (click)="goToPrimeUserDetails(home)" />
          </ion-list>
        }
        @if (home.other_users?.length) {
          <ion-list>
            <ion-list-header>{{ 'HomeUsersPage.otherUser' | translate }}</ion-list-header>
            @for (user of home.other_users; track user._id) {
              <ui-row opens="page" [label]="user.name" (click)="goToOtherUserDetails(user, home)" />
            }
          </ion-list>
        }
        <!-- Mostly there are none: rows to come would only flash. -->
        @if (pending().length || requests.state() === 'failed') {
          <ion-list>
            <ion-list-header>{{ 'HomeUsersPage.pendingUser' | translate }}</ion-list-header>
            @for (request of pending(); track request._id) {
              <ui-row
                opens="page"
                [label]="request.user.name"
                (click)="goToPendingUserDetails(request, home)"
              />
            }
            <ui-reading-row [of]="requests" [count]="pending().length" />
          </ion-list>
        }
        @if (isPrimeUser()) {
          <ui-action-button
            [label]="'HomeUsersPage.addUser' | translate"
            [busy]="addition.busy()"
            (click)="addUser(home)"
          />
        }
      }
    </ion-content>
  `,
})
export class HomeUsersPage {
  protected readonly home = visitedHome('HomeUsersPage');
  protected readonly requests = reading<JoinRequest[]>((ok, err) =>
    this.ds.getJoinRequests(ok, err, false),
  );
  protected readonly pending = computed(() => {
    const id = this.home()?._id;
    const requests = this.requests.value() ?? [];
    return requests.filter(({ home, status }) => home._id === id && status === 'pending');
  });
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
    onEntry(() => this.requests.load());
  }

  protected goToPrimeUserDetails = (home: Home) =>
    this.navCtrl.push('PrimeUserDetailsPage', { home });

  protected goToOtherUserDetails = (member: HomeMember, home: Home) =>
    this.navCtrl.push('OtherUserDetailsPage', {
      ...member,
      home: home._id,
      other: membersOf(home),
      prim_email: home.prim_user?.email,
    });

  protected goToPendingUserDetails = (request: JoinRequest, home: Home) =>
    this.navCtrl.push('PendingUserDetailsPage', {
      ...request.user,
      request,
      other: membersOf(home),
    });

  protected async addUser(home: Home) {
    const user = await this.askText({
      head: 'HomeUsersPage.addUserTo',
      text: 'HomeUsersPage.enterDetails',
      placeholder: 'HomeUsersPage.placeholder',
      ok: 'common.add',
    });
    if (user === undefined) return;
    if (!user) return this.say.alert('HomeUsersPage.invalid', 'HomeUsersPage.invalidDetails');
    this.addition.send<{ user_data: HomeMember }>(
      (ok, err) => this.ds.postAddUserToHome({ home: home._id, user }, ok, err),
      ({ user_data }) => {
        this.say.alert('HomeUsersPage.success', 'HomeUsersPage.added');
        addMember(membersOf(home), user_data);
        this.homes.changed();
      },
    );
  }
}
