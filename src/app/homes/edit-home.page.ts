import { Component, computed, inject, signal } from '@angular/core';
import { IonContent } from '@ionic/angular/ion-content';
import { IonList } from '@ionic/angular/ion-list';
import { IonListHeader } from '@ionic/angular/ion-list-header';
import { TranslatePipe, TranslateService } from '@ngx-translate/core';
import { AlertService } from '../core/dialogs/alert.service';
import { ToastService } from '../core/dialogs/toast.service';
import { HomesState } from '../core/homes/homes-state';
import { Home } from '../core/model/home';
import { oneAtATime } from '../core/pages/attempts';
import { NavService } from '../core/pages/nav.service';
import { visitOf } from '../core/pages/visit';
import { DataService } from '../core/rest/data.service';
import { Geolocation, GeolocationFailure } from '../platform/geolocation/geolocation';
import { ActionButton } from '../ui/action-button';
import { Field } from '../ui/field';
import { PageHeader } from '../ui/page-header';
import { coordinates } from './coordinates';
import { LocationRow } from './location-row';

declare module '../core/pages/page-records' {
  interface PageRecords {
    EditHomePage: { home: Home };
  }
}

@Component({
  selector: 'page-edit-home',
  imports: [
    ActionButton,
    Field,
    IonContent,
    IonList,
    IonListHeader,
    LocationRow,
    PageHeader,
    TranslatePipe,
  ],
  template: `
    <ui-page-header [title]="'EditHomePage.title' | translate" />
    <ion-content class="narrow">
      <form novalidate (submit)="$event.preventDefault(); editHome()">
        <ion-list>
          <ion-list-header>{{ 'EditHomePage.new' | translate }}</ion-list-header>
          <ui-field
            capitals="words"
            enter="done"
            [label]="'EditHomePage.displayName' | translate"
            [placeholder]="'EditHomePage.placeholder' | translate"
            [value]="name()"
            (valueChange)="typed.set($event); touched.set(true)"
          />
          <location-row
            [label]="'EditHomePage.location' | translate"
            [taken]="!!taken()"
            [waiting]="locating()"
            (grab)="locate()"
            >{{ shown() }}</location-row
          >
        </ion-list>
        <p class="quiet">{{ 'EditHomePage.currentLocation' | translate }} : {{ shown() }}</p>
        <ui-action-button
          type="submit"
          [busy]="saving.busy()"
          [disabled]="!touched()"
          [label]="'EditHomePage.update' | translate"
        />
      </form>
    </ion-content>
  `,
  styles: `
    p {
      margin: 0 var(--space-4);
      font: var(--type-small);
    }
  `,
})
export class EditHomePage {
  private readonly visit = visitOf('EditHomePage', 'ProfilePage');
  protected readonly typed = signal<string | undefined>(undefined);
  protected readonly name = computed(() => this.typed() ?? this.visit()?.home.display_name ?? '');
  protected readonly touched = signal(false);
  protected readonly locating = signal(false);
  protected readonly taken = signal<{ lati: string; longi: string } | undefined>(undefined);
  protected readonly shown = computed(
    () => coordinates(this.taken() ?? this.visit()?.home ?? {}) ?? ',',
  );
  protected readonly saving = oneAtATime();
  private readonly ds = inject(DataService);
  private readonly homes = inject(HomesState);
  private readonly geolocation = inject(Geolocation);
  private readonly alert = inject(AlertService);
  private readonly toast = inject(ToastService);
  private readonly navCtrl = inject(NavService);
  private readonly translate = inject(TranslateService);

  protected locate() {
    this.touched.set(true);
    this.locating.set(true);
    this.geolocation
      .getCurrentPosition()
      .then(
        ({ latitude, longitude }) =>
          this.taken.set({ lati: String(latitude), longi: String(longitude) }),
        (failure: GeolocationFailure) => this.explain(failure),
      )
      .finally(() => this.locating.set(false));
  }

  protected editHome() {
    const visit = this.visit();
    if (!visit || !this.touched()) return;
    const { home } = visit;
    const changes = { display_name: this.name(), ...this.taken() };
    this.saving.send(
      (ok, err) =>
        this.ds.postEditHome({ ...changes, home: home._id }, ok, (failure) => {
          void this.toast.bottomToast_Short(this.text('EditHomePage.editError'));
          err(failure);
        }),
      () => {
        void this.toast.bottomToast_Short(this.text('EditHomePage.success'));
        Object.assign(home, changes);
        this.homes.changed();
        void this.navCtrl.leave('EditHomePage');
      },
    );
  }

  private explain({ code, message = '' }: GeolocationFailure) {
    if (code === 1)
      void this.alert.showAlert(this.text('common.opps'), this.text('EditHomePage.enable'));
    else void this.alert.showAlert(this.text('common.error'), message);
  }

  private text = (key: string) => this.translate.instant(key) as string;
}
