/*
 * Shows one home and offers what can be done with it: edit it, see its users, make it the default,
 * enter it, hand over the prime role, exit or delete it. The home comes from an id in the page
 * parameters, and computed values derived from it decide which rows appear or are disabled.
 * Actions mostly follow one path: confirm, send, then update HomesState and leave. Exit and delete
 * share removeAndLeave, which also tells the rest of the application that the current home may
 * have changed.
 */
import { Component, computed, inject } from '@angular/core';
import { IonList } from '@ionic/angular/ion-list';
import { TranslatePipe } from '@ngx-translate/core';
import {
  enterOutline,
  exitOutline,
  peopleOutline,
  star,
  swapHorizontalOutline,
  trashOutline,
} from 'ionicons/icons';
import { confirmAndSend, confirmDialog } from '../core/dialogs/confirm-dialog';
import { Say } from '../core/dialogs/say.service';
import { EventsService } from '../core/events.service';
import { failureText } from '../core/utils/failure-text';
import { homeSwitcher } from '../core/homes/home-switcher';
import { HomesState } from '../core/homes/homes-state';
import { formatList } from '../core/language/format-list';
import { LoaderService } from '../core/dialogs/loader.service';
import { DoorLocks } from '../core/locks/door-locks';
import { Home } from '../core/model/home';
import { hasResponse, isResponseLost, makeErrObj } from '../core/model/http-error';
import { undefinedOnTimeout } from '../core/pages/undefined-on-timeout';
import { exclusiveAction, exclusiveRequest } from '../core/pages/exclusive-request';
import { pageCloser, pageVisibility } from '../core/pages/page-closer';
import { NavService } from '../core/pages/nav.service';
import { pageParams } from '../core/pages/page-params';
import { DataService } from '../core/rest/data.service';
import { LocalService } from '../core/storage/local.service';
import { LockVendorSdk } from '../platform/lock-vendor-sdk/lock-vendor-sdk';
import { DetailsPage } from '../ui/details-page';
import { pickOne } from '../ui/prompts/pick-one';
import { Row } from '../ui/row';
import { formatCoordinates } from './format-coordinates';
import { shownHome } from './shown-home';

declare module '../core/pages/page-params-types' {
  interface PageParams {
    /** Id of the home. */
    HomeDetailsPage: { home: string };
  }
}

@Component({
  selector: 'page-home-details',
  imports: [DetailsPage, IonList, Row, TranslatePipe],
  template: `
    <ui-details-page
      heading="HomeDetailsPage.title"
      [title]="home()?.display_name ?? ''"
      [rows]="rows()"
      [edit]="goToEditHome"
    >
      @if (home(); as home) {
        <ion-list>
          <ui-row
            opens="page"
            [icon]="icons.users"
            [label]="'HomeDetailsPage.users' | translate"
            [description]="'HomeDetailsPage.tap' | translate"
            (click)="goToUsers(home)"
          />
          <ui-row
            opens="action"
            [icon]="icons.default"
            [label]="'HomeDetailsPage.makeDefault' | translate"
            [description]="'HomeDetailsPage.tapMake' | translate: { home: home.display_name }"
            [disabled]="isDefault()"
            (click)="makeDefaultHome(home)"
          />
          <ui-row
            opens="page"
            [kind]="canEnter() ? 'main' : 'plain'"
            [icon]="icons.enter"
            [label]="'HomeDetailsPage.enter' | translate"
            [description]="'HomeDetailsPage.tapControl' | translate: { home: home.display_name }"
            [disabled]="!canEnter()"
            (click)="enterHome(home)"
          />
          @if (role() === 'prime') {
            <ui-row
              opens="page"
              [icon]="icons.swap"
              [label]="'HomeDetailsPage.changePrimeUser' | translate"
              [description]="'HomeDetailsPage.changePrimeUserDesc' | translate"
              (click)="changePrimeUser(home)"
            />
          }
        </ion-list>
        <ion-list>
          @if (role() === 'member') {
            <ui-row
              opens="action"
              kind="danger"
              [icon]="icons.exit"
              [label]="'HomeDetailsPage.exit' | translate"
              [description]="'HomeDetailsPage.exitHome' | translate"
              (click)="exitHome(home)"
            />
          }
          <ui-row
            opens="action"
            kind="danger"
            [icon]="icons.delete"
            [label]="'HomeDetailsPage.delete' | translate"
            (click)="deleteHome(home)"
          />
        </ion-list>
      }
    </ui-details-page>
  `,
})
export class HomeDetailsPage {
  /**
   * Kept as a member because a template can reach only the members of its class, not imported
   * constants.
   */
  protected readonly icons = {
    users: peopleOutline,
    default: star,
    enter: enterOutline,
    swap: swapHorizontalOutline,
    exit: exitOutline,
    delete: trashOutline,
  };
  private readonly ds = inject(DataService);
  private readonly local = inject(LocalService);
  private readonly homes = inject(HomesState);
  private readonly events = inject(EventsService);
  private readonly say = inject(Say);
  private readonly navCtrl = inject(NavService);
  private readonly leave = pageCloser('HomeDetailsPage');
  private readonly isShown = pageVisibility('HomeDetailsPage');
  private readonly locks = inject(DoorLocks);
  private readonly loader = inject(LoaderService);
  private readonly lockSdk = inject(LockVendorSdk);
  private readonly confirm = confirmDialog();
  private readonly pick = pickOne();
  private readonly confirmAndSend = confirmAndSend();
  private readonly switchHome = homeSwitcher();
  private readonly saving = exclusiveRequest();
  /**
   * The toast appears only if switching succeeded. While this runs, its busy state makes canEnter
   * false and so disables the row for entering.
   */
  private readonly enter = exclusiveAction(async (home: Home) => {
    if (await this.switchHome(home))
      this.say.toast('HomeDetailsPage.entered', { home: home.display_name });
  });

  private readonly params = pageParams('HomeDetailsPage');
  private readonly homeId = computed(() => this.params()?.home);
  protected readonly home = shownHome('HomeDetailsPage', this.homeId);
  /** Whether the home was the default when the page was opened. */
  private readonly wasDefault = computed(() => this.homeId() === this.local.getDefaultHome());
  /**
   * The default line goes by wasDefault, whereas the row for making the home the default goes by
   * isDefault, which follows the home record itself. Missing coordinates leave the value of the
   * location line undefined.
   */
  protected readonly rows = computed(() => [
    { label: 'HomeDetailsPage.homeName', value: this.home()?.display_name },
    {
      label: 'HomeDetailsPage.default',
      value: this.say.translate(this.wasDefault() ? 'HomeDetailsPage.yes' : 'HomeDetailsPage.no'),
    },
    { label: 'HomeDetailsPage.geoLocation', value: formatCoordinates(this.home() ?? {}) },
  ]);
  /**
   * Also guards exiting and deleting, not just the row for making the home the default.
   */
  protected readonly isDefault = computed(() => !!this.home()?.isDefault);
  /** Reads `params` and not `homeId`, so that it is evaluated again on every entry. */
  protected readonly canEnter = computed(
    () => this.params()?.home !== this.local.getCurrentHome() && !this.enter.busy(),
  );
  /** The user's role in a home with several users. */
  protected readonly role = computed(() => {
    // Undefined while the home is not loaded, has no prime user or has no other users, so a sole
    // user sees neither the row for changing the prime user nor the one for exiting. If the prime
    // user has id a, the user a gets prime and a user b gets member.
    const { prim_user, other_users } = this.home() ?? {};
    if (!prim_user || !other_users?.length) return undefined;
    return prim_user._id === this.local.getUser()._id ? 'prime' : 'member';
  });

  /**
   * An arrow function because the template passes it to the details page as a value; a plain
   * method would lose its this there. Without a loaded home it does nothing.
   */
  protected goToEditHome = () => {
    const home = this.home()?._id;
    if (home) void this.navCtrl.push('EditHomePage', { home });
  };
  protected goToUsers = ({ _id }: Home) => this.navCtrl.push('HomeUsersPage', { home: _id });

  /**
   * The confirmation lies outside the exclusive action, so the busy state begins only once the
   * user has agreed.
   */
  protected async enterHome(home: Home) {
    const isConfirmed = await this.confirm({
      head: 'HomeDetailsPage.sure',
      text: 'HomeDetailsPage.entering',
      ok: 'HomeDetailsPage.enter',
    });
    if (isConfirmed) await this.enter(home);
  }

  /**
   * HomesState changes only after the cloud has accepted the new default, so a failure leaves
   * nothing to undo. A failure without a response shows no message from here.
   */
  protected makeDefaultHome({ _id, display_name }: Home) {
    this.saving.send(
      (ok, err) => this.ds.putEditProfile({ default_home: _id, new: false }, ok, err),
      () => {
        this.homes.makeDefault(_id);
        this.say.toast('HomeDetailsPage.defaultChange', { home: display_name });
      },
      (failure) =>
        hasResponse(failure) &&
        this.homes.unlessGone(_id, () => this.say.longToast('common.notSaved')),
    );
  }

  /**
   * Confirms the intention first; the choice of the person follows in choosePrimeUser.
   */
  protected async changePrimeUser(home: Home) {
    const isConfirmed = await this.confirm({
      head: 'HomeDetailsPage.sure',
      text: 'HomeDetailsPage.changingPrimeUser',
      ok: 'common.yes',
    });
    if (isConfirmed) await this.choosePrimeUser(home);
  }

  private async choosePrimeUser({ _id, other_users = [] }: Home) {
    // Each user is offered by name, with the email address as the value that is sent. An empty
    // address becomes undefined, so it does not count as a value. If nothing is chosen, the method
    // ends without a request.
    const new_user = await this.pick(
      {
        head: 'HomeDetailsPage.selectNewPrimeUser',
        ok: 'common.okay',
        nothingChosenAlert: ['HomeDetailsPage.noEmptyUser', 'HomeDetailsPage.noEmptyUserDesc'],
      },
      other_users.map(({ name, email }) => ({ label: name, value: email || undefined })),
    );
    if (!new_user) return;
    this.saving.send(
      (ok, err) => this.ds.postChangePrimeUser({ new_user, home_id: _id }, ok, err),
      () => {
        // The roles have changed in the cloud, so the homes are fetched again. This is only
        // started here; the navigation does not wait for it.
        this.homes.refresh();
        this.say.toast('common.success');
        return this.leave(() => this.navCtrl.navigateRoot('ProfilePage'));
      },
    );
  }

  protected exitHome(home: Home) {
    // The default home can be left only when it is the last one. With two homes, 2 !== 1 holds and
    // the alert asks for another default first; with one home the exit goes on. If the list is not
    // loaded, undefined !== 1 holds as well and the alert appears.
    if (this.isDefault() && this.homes.homes()?.length !== 1) {
      this.say.alert('HomeDetailsPage.changeDefaultHome', 'HomeDetailsPage.changeDefaultHomeDesc');
      return;
    }
    // Of the failures, only a lost response leads to a toast from here, since the user cannot tell
    // then whether the exit took place.
    void this.confirmAndSend(
      {
        head: 'HomeDetailsPage.sure',
        text: 'HomeDetailsPage.exitingHome',
        ok: 'HomeDetailsPage.exit',
      },
      this.homes.leaving(home._id, (ok, err) => this.ds.getQuitHome(home._id, ok, err)),
      () => {
        this.say.toast('common.success');
        return this.removeAndLeave(home);
      },
      (failure) => isResponseLost(failure) && this.say.toast('CloudRequests.noAnswer'),
    );
  }

  /**
   * Stricter than exiting: the default home is refused even when it is the only one.
   */
  protected deleteHome(home: Home) {
    if (this.isDefault()) {
      this.say.alert('HomeDetailsPage.cannot', 'HomeDetailsPage.deleteDefault');
      return;
    }
    // askToDelete counts as finished once its dialog has been started, so its own exclusiveness
    // does not cover the dialog and the request. This check does, and keeps a second tap from
    // starting another lookup meanwhile.
    if (!this.confirmAndSend.busy()) void this.askToDelete(home);
  }

  /**
   * Looks up the names of the locks in the home before asking, so that the dialog can tell what
   * deleting means for them and for the other users.
   */
  private readonly askToDelete = exclusiveAction(async (home: Home) => {
    // A lookup that takes too long yields undefined and is treated as an empty list, so slow locks
    // cannot hold up the question.
    const locks = undefinedOnTimeout(this.locks.findNames(home._id));
    const names = formatList((await this.loader.during(locks)) ?? []);
    // The user may have left while the names were loading; a dialog about this home would then
    // appear over another page.
    if (!this.isShown()) return;
    // The advice about the locks depends on whether the lock SDK is available on this device.
    const locksText = this.lockSdk.isAvailable ? 'deleteLocks' : 'resetLocks';
    // Each note is added only if it applies. With lock names, another user and the SDK available,
    // the list holds deleteLocks and endsForMembers; with neither names nor other users it is
    // empty.
    const notes = [
      ...(names ? [`HomeDetailsPage.${locksText}`] : []),
      ...(home.other_users?.length ? ['HomeDetailsPage.endsForMembers'] : []),
    ];
    void this.confirmAndSend(
      {
        head: 'HomeDetailsPage.deleteHome',
        text: 'HomeDetailsPage.deleteText',
        notes,
        values: { names },
        ok: 'common.delete',
      },
      this.homes.leaving(home._id, (ok, err) =>
        this.ds.postDeleteHome({ home: home._id }, ok, err, false, true),
      ),
      () => {
        this.say.toast('HomeDetailsPage.deleted');
        return this.removeAndLeave(home, { select: 'homes' });
      },
      (failure) => this.showDeleteError(home, failure),
    );
  });

  /** Notifies the screens of the current home only after the navigation has finished. */
  private async removeAndLeave(home: Home, state?: { select: string }) {
    // Comes first, so that the count below covers only the homes that are left. Removing the last
    // one gives 0, and no navigation is started from here.
    this.homes.remove(home);
    try {
      // Without a home the tabs themselves navigate to the setup page.
      if (this.homes.homes()?.length)
        await this.leave(() => this.navCtrl.navigateRoot('ProfilePage', state));
    } finally {
      // Stands in finally, so the other screens learn about the removal even if the navigation
      // fails.
      this.events.publish('__entered_home');
    }
  }

  /**
   * The order of the tests matters: an aborted request stays silent, a lost response gets only a
   * toast, and a 403 is explained by the token. What remains goes through failureText. A missing
   * failure is replaced by the result of makeErrObj, so the properties can be read.
   */
  private showDeleteError({ _id }: Home, failure = makeErrObj()) {
    if (failure.aborted) return;
    if (isResponseLost(failure)) return this.say.toast('CloudRequests.noAnswer');
    // If the home is still in the token, the user belongs to it but may not delete it, which gives
    // the noPrime alert. If it is not, the alert says that the home is gone.
    if (failure.status === 403) {
      // After a 403 the application has signed in again, so the token lists the user's current
      // homes.
      if (this.local.getHomesFromToken().includes(_id))
        this.say.alert('HomeDetailsPage.cannot', 'HomeDetailsPage.noPrime');
      else this.say.alert('common.sorry', 'HomeSwitcher.gone');
      return;
    }
    // Both texts are translated beforehand, unlike the keys passed to the other alerts: with the
    // exclamation marks added, the heading would no longer be a key.
    const { heading, text } = failureText(failure, {
      heading: `${this.say.translate('common.sorry')}!!`,
      fallback: this.say.translate('common.unknownError'),
    });
    this.say.alert(heading, text);
  }
}
