import { Component, computed, inject, signal } from '@angular/core';
import { IonList } from '@ionic/angular/ion-list';
import { IonListHeader } from '@ionic/angular/ion-list-header';
import { TranslatePipe } from '@ngx-translate/core';
import { Say } from '../core/dialogs/say.service';
import { HomesState } from '../core/homes/homes-state';
import { Home } from '../core/model/home';
import { Err, hasResponse, Ok } from '../core/model/http-error';
import { exclusiveRequest, undefinedOnTimeout } from '../core/pages/exclusive-request';
import { pageCloser, pageVisibility } from '../core/pages/page-closer';
import { pageParams } from '../core/pages/page-params';
import { DataService } from '../core/rest/data.service';
import { Geolocation, GeolocationFailure } from '../platform/geolocation/geolocation';
import { Field } from '../ui/field';
import { FormPage } from '../ui/form-page';
import { formatCoordinates } from './format-coordinates';
import { LocationRow } from './location-row';
import { shownHome } from './shown-home';

declare module '../core/pages/page-params-types' {
  interface PageParams {
    /** The id of the home. */
    EditHomePage: { home: string };
  }
}

@Component({
  selector: 'page-edit-home',
  imports: [Field, FormPage, IonList, IonListHeader, LocationRow, TranslatePipe],
  template: `
    <ui-form-page
      [title]="'EditHomePage.title' | translate"
      [submitLabel]="'EditHomePage.update' | translate"
      [canSubmit]="isTouched()"
      [busy]="saving.busy()"
      (submitted)="editHome()"
    >
      <ion-list>
        <ion-list-header>{{ 'EditHomePage.new' | translate }}</ion-list-header>
        <ui-field
          autocapitalize="words"
          enterKeyHint="done"
          [label]="'EditHomePage.displayName' | translate"
          [placeholder]="'EditHomePage.placeholder' | translate"
          [value]="name()"
          (valueChange)="newName.set($event); isTouched.set(true)"
        />
        <location-row
          [label]="'EditHomePage.location' | translate"
          [hasLocation]="!!newLocation()"
          [busy]="isLocating()"
          (locate)="locate()"
          >{{ locationText() }}</location-row
        >
      </ion-list>
      <p class="quiet">
        {{ 'EditHomePage.currentLocation' | translate: { place: locationText() } }}
      </p>
    </ui-form-page>
  `,
  styles: `
    p {
      margin: 0 var(--space-4);
      font: var(--type-small);
    }
  `,
})
export class EditHomePage {
  private readonly params = pageParams('EditHomePage');
  private readonly home = shownHome('EditHomePage', () => this.params()?.home);
  protected readonly newName = signal<string | undefined>(undefined);
  protected readonly name = computed(() => this.newName() ?? this.home()?.display_name ?? '');
  protected readonly isTouched = signal(false);
  protected readonly isLocating = signal(false);
  protected readonly newLocation = signal<{ lati: string; longi: string } | undefined>(undefined);
  protected readonly locationText = computed(
    () => formatCoordinates(this.newLocation() ?? this.home() ?? {}) ?? ',',
  );
  protected readonly saving = exclusiveRequest();
  private readonly ds = inject(DataService);
  private readonly homes = inject(HomesState);
  private readonly geolocation = inject(Geolocation);
  private readonly say = inject(Say);
  private readonly isShown = pageVisibility('EditHomePage');
  private readonly leave = pageCloser('EditHomePage');

  protected locate() {
    this.isTouched.set(true);
    this.isLocating.set(true);
    this.geolocation
      .getCurrentPosition()
      .then(
        ({ latitude, longitude }) =>
          this.newLocation.set({ lati: String(latitude), longi: String(longitude) }),
        (failure: GeolocationFailure) => this.showLocationError(failure),
      )
      .finally(() => this.isLocating.set(false));
  }

  protected editHome() {
    const { home } = this.params()!;
    this.saving.send<Partial<Home>>(
      (ok, err) => void this.save(home, ok, err),
      (changes) => {
        this.say.toast('EditHomePage.success');
        this.homes.change(home, changes);
        return this.leave();
      },
      (failure) =>
        hasResponse(failure) &&
        this.homes.unlessGone(home, () => this.say.toast('EditHomePage.editError')),
    );
  }

  /** A name that the user has not touched stays as others may have changed it meanwhile. */
  private async save(homeId: string, ok: Ok<Partial<Home>>, err: Err) {
    if (this.newName() === undefined)
      await undefinedOnTimeout(new Promise<void>(this.homes.refresh));
    const changes = { display_name: this.name(), ...this.newLocation() };
    this.ds.postEditHome({ ...changes, home: homeId }, () => ok(changes), err);
  }

  private showLocationError({ code, message = '' }: GeolocationFailure) {
    // Whoever has left the page does not want to know any more.
    if (!this.isShown()) return;
    if (code === 1) this.say.alert('common.opps', 'EditHomePage.enable');
    else this.say.alert('common.error', message);
  }
}
