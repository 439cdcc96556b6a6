/*
 * Shows one home's prime user, its other users and the pending requests to join it, and lets the
 * prime user add a member. The home is looked up by the id in the page parameter, while the
 * requests come from the JoinRequests list and are filtered down to this home. Tapping a row
 * pushes a details page with ids only. Adding a user runs from the text prompt through the request
 * to addMember, which changes the home in HomesState.
 */
import { Component, computed, inject } from '@angular/core';
import { IonContent } from '@ionic/angular/ion-content';
import { IonList } from '@ionic/angular/ion-list';
import { IonListHeader } from '@ionic/angular/ion-list-header';
import { TranslatePipe } from '@ngx-translate/core';
import { Say } from '../core/dialogs/say.service';
import { HomesState } from '../core/homes/homes-state';
import { HomeMember } from '../core/model/home';
import { exclusiveRequest } from '../core/pages/exclusive-request';
import { NavService } from '../core/pages/nav.service';
import { onPageEnter } from '../core/pages/on-page-enter';
import { pageParams } from '../core/pages/page-params';
import { onRefreshDue } from '../core/pages/refresh';
import { DataService } from '../core/rest/data.service';
import { LocalService } from '../core/storage/local.service';
import { ActionButton } from '../ui/action-button';
import { askText } from '../ui/prompts/ask-text';
import { PageHeader } from '../ui/page-header';
import { DataStatusRow } from '../ui/data-status-row';
import { Row } from '../ui/row';
import { JoinRequests } from './join-requests';
import { addMember } from './members';
import { shownHome } from './shown-home';

/**
 * Merges this page's entry into the PageParams interface of the other module, so the parameter
 * type stands beside the page that reads it.
 */
declare module '../core/pages/page-params-types' {
  interface PageParams {
    /** Id of the home. */
    HomeUsersPage: { home: string };
  }
}

@Component({
  selector: 'page-home-users',
  imports: [
    ActionButton,
    DataStatusRow,
    IonContent,
    IonList,
    IonListHeader,
    PageHeader,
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
        <!-- Usually there are none, and a loading row would only flicker. -->
        @if (pendingRequests().length || joinRequests.list.status() === 'failed') {
          <ion-list>
            <ion-list-header>{{ 'HomeUsersPage.pendingUser' | translate }}</ion-list-header>
            @for (request of pendingRequests(); track request._id) {
              <ui-row
                opens="page"
                [label]="request.user.name"
                (click)="goToPendingUserDetails(request._id)"
              />
            }
            <ui-data-status-row [data]="joinRequests.list" [itemCount]="pendingRequests().length" />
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
  private readonly params = pageParams('HomeUsersPage');
  /**
   * The id is passed as a function, so it is read when the home is looked up and not fixed at
   * construction. The parameters can be undefined, hence the optional access.
   */
  protected readonly home = shownHome('HomeUsersPage', () => this.params()?.home);
  protected readonly joinRequests = inject(JoinRequests);
  /**
   * The list covers all homes of the user. With requests for homes A, B and A, the page of A shows
   * two rows. A list without a value counts as empty, so the section then appears only if loading
   * has failed.
   */
  protected readonly pendingRequests = computed(() =>
    (this.joinRequests.list.value() ?? []).filter(({ home }) => home._id === this.params()?.home),
  );
  /**
   * False as long as the home or its prime user is missing, so the add button stays hidden until
   * the ids can be compared. The callback may use the field declared further down because a
   * computed signal runs only when it is read.
   */
  protected readonly isPrimeUser = computed(() => {
    const primeUser = this.home()?.prim_user;
    return !!primeUser && primeUser._id === this.local.getUser()._id;
  });
  protected readonly addition = exclusiveRequest();
  private readonly ds = inject(DataService);
  private readonly local = inject(LocalService);
  private readonly homes = inject(HomesState);
  private readonly navCtrl = inject(NavService);
  private readonly say = inject(Say);
  private readonly askText = askText();

  constructor() {
    // The arrow functions call reload without arguments, so nothing that the hooks might pass can
    // be taken for its onEnd callback.
    onPageEnter(() => this.joinRequests.reload());
    onRefreshDue(() => this.joinRequests.reload());
  }

  protected goToPrimeUserDetails = (home: string) =>
    this.navCtrl.push('PrimeUserDetailsPage', { home });
  protected goToOtherUserDetails = (home: string, member: string) =>
    this.navCtrl.push('OtherUserDetailsPage', { home, member });
  protected goToPendingUserDetails = (request: string) =>
    this.navCtrl.push('PendingUserDetailsPage', { request });

  /**
   * Asks for the new user's details, checks that there are some, and only then sends the request.
   * The home's id comes from the template, so it belongs to the home on screen when the button was
   * tapped.
   */
  protected async addUser(home: string) {
    const user = await this.askText({
      head: 'HomeUsersPage.addUserTo',
      text: 'HomeUsersPage.enterDetails',
      placeholder: 'HomeUsersPage.placeholder',
      keyboard: 'email',
      ok: 'common.add',
    });
    // Undefined ends the method quietly, while an empty text goes on to the alert. This check must
    // come first, because the next condition is true for undefined as well.
    if (user === undefined) return;
    if (!user) return this.say.alert('HomeUsersPage.invalid', 'HomeUsersPage.invalidDetails');
    this.addition.send<{ user_data: HomeMember }>(
      (ok, err) => this.ds.postAddUserToHome({ home, user }, ok, err),
      ({ user_data }) => {
        this.say.alert('HomeUsersPage.success', 'HomeUsersPage.added');
        // The answer carries the full member record, so the list can change without waiting for a
        // reload. If the home lists a and b and the answer is b, addMember first drops the old b
        // and then appends the new one, which leaves a and b without a duplicate.
        addMember(this.homes, home, user_data);
      },
    );
  }
}
