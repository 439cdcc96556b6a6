import { Component, computed, inject, signal } from '@angular/core';
import { IonContent } from '@ionic/angular/ion-content';
import { IonList } from '@ionic/angular/ion-list';
import { IonListHeader } from '@ionic/angular/ion-list-header';
import { TranslatePipe, TranslateService } from '@ngx-translate/core';
import { AlertService } from '../core/dialogs/alert.service';
import { HomesState } from '../core/homes/homes-state';
import { Home, HomeMember, JoinRequest } from '../core/model/home';
import { newestOnly, oneAtATime } from '../core/pages/attempts';
import { NavService } from '../core/pages/nav.service';
import { visitOf } from '../core/pages/visit';
import { DataService } from '../core/rest/data.service';
import { LocalService } from '../core/storage/local.service';
import { ActionButton } from '../ui/action-button';
import { PageHeader } from '../ui/page-header';
import { Row } from '../ui/row';

declare module '../core/pages/page-records' {
  interface PageRecords {
    HomeUsersPage: { home: Home };
  }
}

@Component({
  selector: 'page-home-users',
  imports: [ActionButton, IonContent, IonList, IonListHeader, PageHeader, Row, TranslatePipe],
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
        @if (pending().length) {
          <ion-list>
            <ion-list-header>{{ 'HomeUsersPage.pendingUser' | translate }}</ion-list-header>
            @for (request of pending(); track request._id) {
              <ui-row
                opens="page"
                [label]="request.user.name"
                (click)="goToPendingUserDetails(request, home)"
              />
            }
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
  private readonly visit = visitOf('HomeUsersPage', 'ProfilePage');
  protected readonly home = computed(() => this.visit()?.home, { equal: () => false });
  protected readonly pending = signal<JoinRequest[]>([]);
  protected readonly isPrimeUser = computed(() => {
    const prime = this.home()?.prim_user;
    return !!prime && prime._id === this.local.getUser()._id;
  });
  protected readonly addition = oneAtATime();
  private readonly ds = inject(DataService);
  private readonly local = inject(LocalService);
  private readonly homes = inject(HomesState);
  private readonly navCtrl = inject(NavService);
  private readonly alert = inject(AlertService);
  private readonly translate = inject(TranslateService);
  private readonly newest = newestOnly();

  ionViewWillEnter() {
    const home = this.home();
    if (!home) return;
    this.ds.getJoinRequests(
      this.newest((requests: JoinRequest[]) =>
        this.pending.set(
          requests.filter((one) => one.home._id === home._id && one.status === 'pending'),
        ),
      ),
      () => undefined,
    );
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

  protected goToPendingUserDetails = ({ _id: req, user }: JoinRequest, home: Home) =>
    this.navCtrl.push('PendingUserDetailsPage', { ...user, req, other: membersOf(home) });

  protected addUser(home: Home) {
    const say = (key: string) => this.translate.instant(key) as string;
    const placeholder = say('HomeUsersPage.placeholder');
    void this.alert.showPrompt(
      say('HomeUsersPage.addUserTo'),
      say('HomeUsersPage.enterDetails'),
      [{ name: 'user', placeholder, attributes: { 'aria-label': placeholder } }],
      say('common.cancel'),
      () => undefined,
      say('common.add'),
      ({ user }) => {
        if (!user)
          return void this.alert.showAlert(
            say('HomeUsersPage.invalid'),
            say('HomeUsersPage.invalidDetails'),
          );
        this.addition.send<{ user_data: HomeMember }>(
          (ok, err) => this.ds.postAddUserToHome({ home: home._id, user }, ok, err),
          ({ user_data }) => {
            void this.alert.showAlert(say('HomeUsersPage.success'), say('HomeUsersPage.added'));
            membersOf(home).push(user_data);
            this.visit.update((visit) => visit);
            this.homes.changed();
          },
        );
      },
    );
  }
}

/** The record's own list, which all pages change in place; the cloud may have sent none. */
const membersOf = (home: Home) => (home.other_users ??= []);
