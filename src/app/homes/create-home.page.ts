import { Component, inject, signal } from '@angular/core';
import { IonContent } from '@ionic/angular/ion-content';
import { IonIcon } from '@ionic/angular/ion-icon';
import { IonItem } from '@ionic/angular/ion-item';
import { IonList } from '@ionic/angular/ion-list';
import { IonListHeader } from '@ionic/angular/ion-list-header';
import { IonToggle } from '@ionic/angular/ion-toggle';
import { TranslatePipe, TranslateService } from '@ngx-translate/core';
import { checkmarkCircle } from 'ionicons/icons';
import { AlertService } from '../core/dialogs/alert.service';
import { askFirst } from '../core/dialogs/confirm-then';
import { ToastService } from '../core/dialogs/toast.service';
import { HomesState } from '../core/homes/homes-state';
import { Home } from '../core/model/home';
import { oneAtATime } from '../core/pages/attempts';
import { NavService } from '../core/pages/nav.service';
import { DataService } from '../core/rest/data.service';
import { LocalService } from '../core/storage/local.service';
import { Geolocation, GeolocationFailure, Place } from '../platform/geolocation/geolocation';
import { ActionButton } from '../ui/action-button';
import { Field } from '../ui/field';
import { PageHeader } from '../ui/page-header';
import { LocationRow } from './location-row';

declare module '../core/pages/page-records' {
  interface PageRecords {
    CreateHomePage: CreateHomeState | undefined;
  }
}

interface CreateHomeState {
  /** Whether the user has homes already; unknown until their list was read. */
  show?: boolean;
  from_setup?: boolean;
}

const nameLimit = 15;
const positionMs = 7500;

@Component({
  selector: 'page-create-home',
  imports: [
    ActionButton,
    Field,
    IonContent,
    IonIcon,
    IonItem,
    IonList,
    IonListHeader,
    IonToggle,
    LocationRow,
    PageHeader,
    TranslatePipe,
  ],
  template: `
    <ui-page-header
      backTo="/app/settings/RegisterHomePage"
      [title]="'CreateHomePage.title' | translate"
    />
    <ion-content class="narrow">
      <form novalidate (submit)="$event.preventDefault(); createHome()">
        <ion-list>
          <ion-list-header>{{ 'CreateHomePage.new' | translate }}</ion-list-header>
          <ui-field
            capitals="words"
            enter="done"
            [label]="'CreateHomePage.name' | translate"
            [(value)]="name"
          />
          @if (visit().show) {
            <ion-item>
              <ion-toggle (ionChange)="isDefault.set($event.detail.checked)">{{
                'CreateHomePage.default' | translate
              }}</ion-toggle>
            </ion-item>
          }
          <location-row
            [label]="'CreateHomePage.location' | translate"
            [taken]="!!place()"
            [waiting]="locating()"
            (grab)="locate()"
          >
            <ion-icon
              role="img"
              color="success"
              [attr.aria-label]="'CreateHomePage.currentLocation' | translate"
              [icon]="check"
            />
          </location-row>
        </ion-list>
        <ui-action-button
          type="submit"
          [busy]="creating.busy()"
          [disabled]="!name()"
          [label]="'CreateHomePage.create' | translate"
        />
      </form>
    </ion-content>
  `,
})
export class CreateHomePage {
  protected readonly check = checkmarkCircle;
  protected readonly visit = signal<CreateHomeState>({});
  protected readonly name = signal('');
  /** Undefined while the toggle was not touched. */
  protected readonly isDefault = signal<boolean | undefined>(undefined);
  protected readonly place = signal<Place | undefined>(undefined);
  protected readonly locating = signal(false);
  protected readonly creating = oneAtATime();
  private readonly ds = inject(DataService);
  private readonly local = inject(LocalService);
  private readonly homes = inject(HomesState);
  private readonly geolocation = inject(Geolocation);
  private readonly alert = inject(AlertService);
  private readonly toast = inject(ToastService);
  private readonly navCtrl = inject(NavService);
  private readonly translate = inject(TranslateService);
  private readonly ask = askFirst();

  ionViewWillEnter() {
    const visit = this.navCtrl.take('CreateHomePage');
    if (visit) this.visit.set(visit);
  }

  protected locate() {
    void this.ask(
      {
        head: 'CreateHomePage.grabLocation',
        text: 'CreateHomePage.currentLocation',
        ok: 'common.okay',
      },
      () => {
        this.locating.set(true);
        this.geolocation
          .getCurrentPosition(positionMs)
          .then(
            (place) => this.place.set(place),
            (failure: GeolocationFailure) => this.explain(failure),
          )
          .finally(() => this.locating.set(false));
      },
    );
  }

  protected createHome() {
    const display_name = this.name();
    if (!display_name) return;
    if (display_name.length > nameLimit) {
      void this.toast.bottomToast_Long(this.text('CreateHomePage.nameError'));
      return;
    }
    // The first home of a user is his default one.
    const is_default = this.visit().show === false || this.isDefault();
    const place = this.place();
    const body = {
      display_name,
      ...(is_default !== undefined && { is_default }),
      ...(place && { lati: String(place.latitude), longi: String(place.longitude) }),
    };
    this.creating.send<{ home: Home }>(
      (ok, err) => this.ds.postCreateHome(body, ok, err),
      ({ home }) => this.afterHomeCreate(home._id, !!is_default),
    );
  }

  private afterHomeCreate(home: string, isDefault: boolean) {
    void this.toast.bottomToast_Short(this.text('CreateHomePage.homeAdded'));
    // The sign-in that follows a creation can fail, and then ends the session.
    if (!this.local.getToken()) return;
    const { from_setup } = this.visit();
    if (isDefault || from_setup) {
      this.ds.putEditProfile(
        { default_home: home, new: true },
        () => undefined,
        (failure) => console.error('The account does not know its default home', failure),
      );
      this.homes.makeDefault(home);
    }
    if (from_setup) {
      this.local.setCurrentHome(home);
      void this.navCtrl.navigateRoot('TabsPage');
    } else void this.navCtrl.leave('CreateHomePage', 'RegisterHomePage');
  }

  private explain({ code, message }: GeolocationFailure) {
    const [head, text] =
      code === 1
        ? [this.text('CreateHomePage.noPermission'), this.text('CreateHomePage.enable')]
        : code === 2
          ? [this.text('CreateHomePage.long'), this.text('CreateHomePage.gps')]
          : [
              this.text('CreateHomePage.oops'),
              message
                ? `${message}${this.text('CreateHomePage.errorCode')}${code ?? 99}`
                : this.text('CreateHomePage.unknownError'),
            ];
    void this.alert.showAlert(head, text);
  }

  private text = (key: string) => this.translate.instant(key) as string;
}
