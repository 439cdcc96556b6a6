import { Component, computed, inject, signal } from '@angular/core';
import { IonButton } from '@ionic/angular/ion-button';
import { IonContent } from '@ionic/angular/ion-content';
import { IonList } from '@ionic/angular/ion-list';
import { IonListHeader } from '@ionic/angular/ion-list-header';
import { TranslatePipe, TranslateService } from '@ngx-translate/core';
import {
  enterOutline,
  exitOutline,
  peopleOutline,
  star,
  swapHorizontalOutline,
  trashOutline,
} from 'ionicons/icons';
import { AlertService } from '../core/dialogs/alert.service';
import { askFirst, confirmThen } from '../core/dialogs/confirm-then';
import { ToastService } from '../core/dialogs/toast.service';
import { EventsService } from '../core/events.service';
import { homeEntry } from '../core/homes/home-entry';
import { HomesState } from '../core/homes/homes-state';
import { Home } from '../core/model/home';
import { makeErrObj } from '../core/model/http-error';
import { oneAtATime } from '../core/pages/attempts';
import { NavService } from '../core/pages/nav.service';
import { visitOf } from '../core/pages/visit';
import { DataService } from '../core/rest/data.service';
import { failureText } from '../core/rest/failure-text';
import { LocalService } from '../core/storage/local.service';
import { PageHeader } from '../ui/page-header';
import { Row } from '../ui/row';
import { coordinates } from './coordinates';

declare module '../core/pages/page-records' {
  interface PageRecords {
    HomeDetailsPage: { home: Home };
  }
}

@Component({
  selector: 'page-home-details',
  imports: [IonButton, IonContent, IonList, IonListHeader, PageHeader, Row, TranslatePipe],
  template: `
    <ui-page-header [title]="visit()?.home?.display_name ?? ''">
      <ion-button class="text" (click)="goToEditHome()">{{ 'common.edit' | translate }}</ion-button>
    </ui-page-header>
    <ion-content>
      @if (visit()?.home; as home) {
        <ion-list>
          <ion-list-header>{{ 'HomeDetailsPage.title' | translate }}</ion-list-header>
          <ui-row [label]="'HomeDetailsPage.homeName' | translate" [value]="home.display_name" />
          <ui-row [label]="'HomeDetailsPage.default' | translate" [value]="defaultText()" />
          <ui-row [label]="'HomeDetailsPage.geoLocation' | translate" [value]="location(home)" />
        </ion-list>
        <ion-list>
          <ui-row
            opens="page"
            [icon]="icons.users"
            [label]="'HomeDetailsPage.users' | translate"
            [description]="'HomeDetailsPage.tap' | translate"
            (click)="goToUsers()"
          />
          <ui-row
            opens="action"
            [icon]="icons.default"
            [label]="'HomeDetailsPage.makeDefault' | translate"
            [description]="
              ('HomeDetailsPage.tapMake1' | translate) +
              ' ' +
              home.display_name +
              ' ' +
              ('HomeDetailsPage.tapmake2' | translate)
            "
            [disabled]="isDefault()"
            (click)="makeDefaultHome()"
          />
          <ui-row
            opens="page"
            [kind]="canEnter() ? 'main' : 'plain'"
            [icon]="icons.enter"
            [label]="'HomeDetailsPage.enter' | translate"
            [description]="('HomeDetailsPage.tapControl' | translate) + ' ' + home.display_name"
            [disabled]="!canEnter()"
            (click)="enterHome()"
          />
          @if (role() === 'prime') {
            <ui-row
              opens="page"
              [icon]="icons.swap"
              [label]="'HomeDetailsPage.changePrimeUser' | translate"
              [description]="'HomeDetailsPage.changePrimeUserDesc' | translate"
              (click)="changePrimeUser()"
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
              (click)="exitHome()"
            />
          }
          <ui-row
            opens="action"
            kind="danger"
            [icon]="icons.delete"
            [label]="'HomeDetailsPage.delete' | translate"
            (click)="deleteHome()"
          />
        </ion-list>
      }
    </ion-content>
  `,
})
export class HomeDetailsPage {
  protected readonly icons = {
    users: peopleOutline,
    default: star,
    enter: enterOutline,
    swap: swapHorizontalOutline,
    exit: exitOutline,
    delete: trashOutline,
  };
  protected readonly visit = visitOf('HomeDetailsPage', 'ProfilePage');
  private readonly ds = inject(DataService);
  private readonly local = inject(LocalService);
  private readonly homes = inject(HomesState);
  private readonly events = inject(EventsService);
  private readonly alert = inject(AlertService);
  private readonly toast = inject(ToastService);
  private readonly navCtrl = inject(NavService);
  private readonly translate = inject(TranslateService);
  private readonly ask = askFirst();
  private readonly confirmThen = confirmThen();
  private readonly entry = homeEntry();
  private readonly saving = oneAtATime();
  private readonly entering = signal(false);

  private readonly record = computed(() => this.visit()?.home);
  /** Says what was so when the page opened. */
  protected readonly defaultText = computed(() =>
    this.record()?._id === this.local.getDefaultHome() ? 'yes' : 'no',
  );
  protected readonly isDefault = computed(
    () => this.visit()?.home._id === this.local.getDefaultHome(),
  );
  protected readonly canEnter = computed(
    () => this.visit()?.home._id !== this.local.getCurrentHome() && !this.entering(),
  );
  /** The user's part in a home that he shares with others. */
  protected readonly role = computed(() => {
    const { prim_user, other_users } = this.visit()?.home ?? {};
    if (!prim_user || !other_users?.length) return undefined;
    return prim_user._id === this.local.getUser()._id ? 'prime' : 'member';
  });
  protected location = coordinates;

  protected goToEditHome = () => this.navCtrl.push('EditHomePage', this.visit()!);
  protected goToUsers = () => this.navCtrl.push('HomeUsersPage', this.visit()!);

  protected enterHome() {
    const { home } = this.visit()!;
    void this.ask(
      {
        head: 'HomeDetailsPage.sure',
        text: 'HomeDetailsPage.entering',
        ok: 'HomeDetailsPage.enter',
      },
      () => void this.enter(home),
    );
  }

  private async enter(home: Home) {
    this.entering.set(true);
    const entered = await this.entry(home).finally(() => this.entering.set(false));
    if (entered) this.say(this.text('HomeDetailsPage.entered') + home.display_name);
  }

  protected makeDefaultHome() {
    const { _id, display_name } = this.visit()!.home;
    this.saving.send(
      (ok, err) => this.ds.putEditProfile({ default_home: _id, new: false }, ok, err),
      () => {
        this.homes.makeDefault(_id);
        this.visit.update((visit) => visit);
        this.say(this.text('HomeDetailsPage.defaultChange') + display_name);
      },
    );
  }

  protected changePrimeUser() {
    const { home } = this.visit()!;
    void this.ask(
      {
        head: 'HomeDetailsPage.sure',
        text: 'HomeDetailsPage.changingPrimeUser',
        ok: 'common.yes',
      },
      () =>
        void this.alert.showPrompt<string | undefined>(
          this.text('HomeDetailsPage.selectNewPrimeUser'),
          '',
          home.other_users!.map(({ name, email }) => ({
            type: 'radio',
            label: name,
            value: email,
          })),
          this.text('common.cancel'),
          () => undefined,
          this.text('common.okay'),
          (email) => this.handOver(home, email),
        ),
    );
  }

  private handOver({ _id }: Home, email?: string) {
    if (!email) {
      this.refuse('HomeDetailsPage.noEmptyUser', 'HomeDetailsPage.noEmptyUserDesc');
      return;
    }
    this.saving.send(
      (ok, err) => this.ds.postChangePrimeUser({ new_user: email, home_id: _id }, ok, err),
      () => {
        void this.navCtrl.navigateRoot('ProfilePage');
        this.say(this.text('common.success'));
      },
    );
  }

  protected exitHome() {
    const { home } = this.visit()!;
    if (this.isDefault() && this.homes.homes()!.length > 1) {
      this.refuse('HomeDetailsPage.changeDefaultHome', 'HomeDetailsPage.changeDefaultHomeDesc');
      return;
    }
    void this.confirmThen(
      {
        head: 'HomeDetailsPage.sure',
        text: 'HomeDetailsPage.exitingHome',
        ok: 'HomeDetailsPage.exit',
      },
      (ok, err) => this.ds.getQuitHome(home._id, ok, err),
      () => {
        this.homes.remove(home);
        if (this.homes.homes()?.length) void this.leaveForProfile();
        else this.events.publish('__entered_home');
        this.say(this.text('common.success'));
      },
    );
  }

  protected deleteHome() {
    const { home } = this.visit()!;
    if (this.isDefault()) {
      this.refuse('HomeDetailsPage.cannot', 'HomeDetailsPage.deleteDefault');
      return;
    }
    void this.confirmThen(
      {
        head: 'HomeDetailsPage.deleteHome',
        text: 'HomeDetailsPage.deleteText',
        ok: 'common.delete',
      },
      (ok, err) => this.ds.postDeleteHome({ home: home._id }, ok, err, false, true),
      () => {
        this.homes.remove(home);
        this.say(this.text('HomeDetailsPage.deleted'));
        void this.leaveForProfile({ select: 'homes' });
      },
      (failure = makeErrObj()) => {
        if (failure.status === 403) {
          this.refuse('HomeDetailsPage.cannot', 'HomeDetailsPage.noPrime');
          return;
        }
        const { heading, text } = failureText(failure, {
          heading: `${this.text('common.sorry')}!!`,
          unknown: this.text('common.unknownError'),
        });
        void this.alert.showAlert(heading, text);
      },
    );
  }

  /** Screens that show the home in use hear of the change when the way to them is done. */
  private leaveForProfile(state?: { select: string }) {
    return this.navCtrl
      .navigateRoot('ProfilePage', state)
      .finally(() => this.events.publish('__entered_home'));
  }

  private refuse = (head: string, text: string) =>
    void this.alert.showAlert(this.text(head), this.text(text));
  private say = (text: string) => void this.toast.bottomToast_Short(text);
  private text = (key: string) => this.translate.instant(key) as string;
}
