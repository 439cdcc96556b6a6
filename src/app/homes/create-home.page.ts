/*
 * Gathers a name, an optional default flag and an optional position for a new home and sends them
 * to the cloud. The form writes to signals, createHome turns them into the request body, and
 * afterHomeCreate takes over with the id of the new home. From there the page parameters decide
 * the way out: the page either just closes, or the new home becomes the current one and the tabs
 * open. Locating runs apart from the request and does no more than fill the location signal.
 */
import { Component, inject, signal } from '@angular/core';
import { IonIcon } from '@ionic/angular/ion-icon';
import { IonItem } from '@ionic/angular/ion-item';
import { IonList } from '@ionic/angular/ion-list';
import { IonListHeader } from '@ionic/angular/ion-list-header';
import { IonToggle } from '@ionic/angular/ion-toggle';
import { TranslatePipe } from '@ngx-translate/core';
import { checkmarkCircle } from 'ionicons/icons';
import { confirmDialog } from '../core/dialogs/confirm-dialog';
import { Say } from '../core/dialogs/say.service';
import { EventsService } from '../core/events.service';
import { createOnce } from '../core/records/create-once';
import { HomesState } from '../core/homes/homes-state';
import { Home } from '../core/model/home';
import { pageCloser, pageVisibility } from '../core/pages/page-closer';
import { NavService } from '../core/pages/nav.service';
import { onPageEnter } from '../core/pages/on-page-enter';
import { DataService } from '../core/rest/data.service';
import { LocalService } from '../core/storage/local.service';
import { Coordinates, Geolocation, GeolocationFailure } from '../platform/geolocation/geolocation';
import { Field } from '../ui/field';
import { FormPage } from '../ui/form-page';
import { LocationRow } from './location-row';

/**
 * Merges this page's entry into the shared PageParams interface. Undefined is allowed because the
 * page can also be opened without parameters.
 */
declare module '../core/pages/page-params-types' {
  interface PageParams {
    CreateHomePage: CreateHomeParams | undefined;
  }
}

interface CreateHomeParams {
  /** Whether the user already has homes; undefined if their list is not loaded. */
  show?: boolean;
  /**
   * When true, the new home is saved as the default whatever the toggle says, becomes the current
   * home, and the tabs open instead of the page just closing.
   */
  from_setup?: boolean;
}

/**
 * Compared with String.length, which counts UTF-16 units: a name of 15 passes, one of 16 is turned
 * down, and many emoji count as two or more.
 */
const maxNameLength = 15;
const locationTimeoutMs = 7500;

@Component({
  selector: 'page-create-home',
  imports: [
    Field,
    FormPage,
    IonIcon,
    IonItem,
    IonList,
    IonListHeader,
    IonToggle,
    LocationRow,
    TranslatePipe,
  ],
  template: `
    <ui-form-page
      backTo="/app/settings/RegisterHomePage"
      [title]="'CreateHomePage.title' | translate"
      [submitLabel]="'CreateHomePage.create' | translate"
      [canSubmit]="!!name()"
      [busy]="creation.busy()"
      (submitted)="createHome()"
    >
      <ion-list>
        <ion-list-header>{{ 'CreateHomePage.new' | translate }}</ion-list-header>
        <ui-field
          autocapitalize="words"
          enterKeyHint="done"
          [label]="'CreateHomePage.name' | translate"
          [(value)]="name"
        />
        @if (params().show) {
          <ion-item>
            <ion-toggle (ionChange)="isDefault.set($event.detail.checked)">{{
              'CreateHomePage.default' | translate
            }}</ion-toggle>
          </ion-item>
        }
        <location-row
          [label]="'CreateHomePage.location' | translate"
          [hasLocation]="!!location()"
          [busy]="isLocating()"
          (locateTapped)="locate()"
        >
          <ion-icon
            role="img"
            [attr.aria-label]="'CreateHomePage.currentLocation' | translate"
            [icon]="checkIcon"
          />
        </location-row>
      </ion-list>
    </ui-form-page>
  `,
})
export class CreateHomePage {
  protected readonly checkIcon = checkmarkCircle;
  /**
   * An empty object until the first entry, so that show and from_setup can be read at any time.
   * While show is undefined the toggle stays hidden, and a home created then carries no
   * is_default.
   */
  protected readonly params = signal<CreateHomeParams>({});
  protected readonly name = signal('');
  /** Undefined until the user has used the toggle. */
  protected readonly isDefault = signal<boolean | undefined>(undefined);
  /**
   * Filled by a successful locate only. A failed later attempt keeps the position found before.
   */
  protected readonly location = signal<Coordinates | undefined>(undefined);
  protected readonly isLocating = signal(false);
  private readonly ds = inject(DataService);
  private readonly local = inject(LocalService);
  private readonly homes = inject(HomesState);
  protected readonly creation = createOnce<Home>(this.homes.homes, (cloud, ok, err) =>
    // The token lists the user's homes, so it has to be renewed first.
    cloud.tryRelogin(() => cloud.getUserHomes(ok, err), err),
  );
  private readonly geolocation = inject(Geolocation);
  private readonly events = inject(EventsService);
  private readonly say = inject(Say);
  private readonly navCtrl = inject(NavService);
  private readonly confirm = confirmDialog();
  private readonly isShown = pageVisibility('CreateHomePage');
  private readonly leave = pageCloser('CreateHomePage', 'RegisterHomePage');

  constructor() {
    // The previous parameters stay when takeParams yields null or undefined; otherwise such an
    // entry would hide the toggle and forget that the user came from setup.
    onPageEnter(() =>
      this.params.update((previous) => this.navCtrl.takeParams('CreateHomePage') ?? previous),
    );
  }

  /**
   * Asks first, then fetches the position. The second callback of then turns a failure into an
   * alert, and finally ends the busy state after either outcome; without it the row would stay
   * busy after a failure.
   */
  protected async locate() {
    const isConfirmed = await this.confirm({
      head: 'CreateHomePage.grabLocation',
      text: 'CreateHomePage.currentLocation',
      ok: 'common.okay',
    });
    if (!isConfirmed) return;
    // Set after the confirmation, so that a declined dialog leaves the row idle.
    this.isLocating.set(true);
    await this.geolocation
      .getCurrentPosition(locationTimeoutMs)
      .then(
        (place) => this.location.set(place),
        (failure: GeolocationFailure) => this.showLocationError(failure),
      )
      .finally(() => this.isLocating.set(false));
  }

  /**
   * Reads each signal once at the moment of submitting, so edits made while the request runs do
   * not alter what is sent. A name that is too long ends in a toast and no request.
   */
  protected createHome() {
    const display_name = this.name();
    if (display_name.length > maxNameLength) return this.say.longToast('CreateHomePage.nameError');
    // A user's first home is their default home.
    const is_default = this.params().show === false || this.isDefault();
    const location = this.location();
    // Spreading false or undefined adds no key, so optional values are left out rather than sent
    // empty. With show false, is_default is true. With show true and an untouched toggle, false ||
    // undefined gives undefined and the key is missing, while a toggle switched on and off again
    // sends false. The position is tested as an object, so a latitude of 0 is still sent, as the
    // string 0.
    const body = {
      display_name,
      ...(is_default !== undefined && { is_default }),
      ...(location && { lati: String(location.latitude), longi: String(location.longitude) }),
    };
    // The request passes on just the id from the answer, which is what afterHomeCreate receives.
    // The double negation turns an untouched toggle, undefined, into false.
    this.creation.send(
      { display_name },
      (ok, err) => this.ds.postCreateHome(body, ({ home }) => ok(home._id), err),
      (home) => this.afterHomeCreate(home, !!is_default),
    );
  }

  private async afterHomeCreate(homeId: string, isDefault: boolean) {
    // Creating a home signs in again; if that fails, the session has ended.
    if (!this.local.getToken()) {
      // The page stays open here: the steps below would need a signed-in user.
      this.say.longToast('CreateHomePage.signInAgain');
      return;
    }
    this.say.toast('CreateHomePage.homeAdded');
    const { from_setup } = this.params();
    if (isDefault || from_setup) {
      // The answer is not waited for: makeDefault and the navigation below go ahead at once, and a
      // failed save is only logged.
      this.ds.putEditProfile(
        { default_home: homeId, new: true },
        () => undefined,
        (failure) => console.error('Could not save the default home', failure),
      );
      this.homes.makeDefault(homeId);
    }
    if (!from_setup) {
      await this.leave();
      return;
    }
    // The order matters: the id is stored before the tabs open, so that whatever reads the current
    // home on the way in gets the new one, and the event goes out only after the navigation has
    // finished.
    this.local.setCurrentHome(homeId);
    await this.leave(() => this.navCtrl.navigateRoot('TabsPage'));
    this.events.publish('__entered_home');
  }

  /**
   * A failure without a code counts as 99, so it passes the tests for 1 and 2 and is judged by its
   * message: an empty or missing one gives the unknown-error alert, any other is shown together
   * with the code.
   */
  private showLocationError({ code = 99, message }: GeolocationFailure) {
    // No alert after the user has left the page.
    if (!this.isShown()) return;
    if (code === 1) this.say.alert('CreateHomePage.noPermission', 'CreateHomePage.enable');
    else if (code === 2) this.say.alert('CreateHomePage.long', 'CreateHomePage.gps');
    else if (!message) this.say.alert('CreateHomePage.oops', 'CreateHomePage.unknownError');
    else this.say.alert('CreateHomePage.oops', 'CreateHomePage.failed', { message, code });
  }
}
