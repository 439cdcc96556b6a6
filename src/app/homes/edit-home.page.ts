/*
 * Changes the name and position of an existing home, found by the id in the page parameters. Edits
 * gather in two places: the name in the form draft, a newly found position in newLocation. On
 * submit, save merges both into one request, and editHome applies the resulting changes to
 * HomesState before it closes the page. Touching either input enables the button, even if locating
 * then fails.
 */
import { Component, computed, inject, signal } from '@angular/core';
import { IonList } from '@ionic/angular/ion-list';
import { IonListHeader } from '@ionic/angular/ion-list-header';
import { TranslatePipe } from '@ngx-translate/core';
import { Say } from '../core/dialogs/say.service';
import { isEditSaved } from '../core/records/create-once';
import { HomesState } from '../core/homes/homes-state';
import { recordSaver } from '../core/records/save-record';
import { Home } from '../core/model/home';
import { hasResponse } from '../core/model/http-error';
import { exclusiveRequest } from '../core/pages/exclusive-request';
import { formDraft } from '../core/pages/form-draft';
import { pageCloser, pageVisibility } from '../core/pages/page-closer';
import { pageParams } from '../core/pages/page-params';
import { Request } from '../core/requests';
import { Geolocation, GeolocationFailure } from '../platform/geolocation/geolocation';
import { Field } from '../ui/field';
import { FormPage } from '../ui/form-page';
import { formatCoordinates } from './format-coordinates';
import { LocationRow } from './location-row';
import { shownHome } from './shown-home';

declare module '../core/pages/page-params-types' {
  interface PageParams {
    /** Id of the home. */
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
          [value]="draft().display_name"
          (valueChange)="rename($event)"
        />
        <location-row
          [label]="'EditHomePage.location' | translate"
          [hasLocation]="!!newLocation()"
          [busy]="isLocating()"
          (locateTapped)="locate()"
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
  /**
   * The id is passed as a function, so it is read from the parameters when needed and not just
   * once while the fields are set up.
   */
  private readonly home = shownHome('EditHomePage', () => this.params()?.home);
  /**
   * Falls back to an empty name while the home is not there, so that the field always has a string
   * to show.
   */
  protected readonly draft = formDraft(() => ({ display_name: this.home()?.display_name ?? '' }));
  /** Stays true when the user undoes the change. */
  protected readonly isTouched = signal(false);
  protected readonly isLocating = signal(false);
  /**
   * Holds strings, the form that formatCoordinates takes and the cloud is sent, so a new position
   * can stand in for the one of the home.
   */
  protected readonly newLocation = signal<{ lati: string; longi: string } | undefined>(undefined);
  /**
   * A new position wins over the saved one. For 12.971598 and 77.594566 the text is 12.97° N,
   * 77.59° E; if either half is missing, formatCoordinates gives undefined and a lone comma is
   * shown.
   */
  protected readonly locationText = computed(
    () => formatCoordinates(this.newLocation() ?? this.home() ?? {}) ?? ',',
  );
  protected readonly saving = exclusiveRequest();
  private readonly saveRecord = recordSaver();
  private readonly homes = inject(HomesState);
  private readonly geolocation = inject(Geolocation);
  private readonly say = inject(Say);
  private readonly isShown = pageVisibility('EditHomePage');
  private readonly leave = pageCloser('EditHomePage');

  protected rename(display_name: string) {
    this.draft.change({ display_name });
    this.isTouched.set(true);
  }

  /**
   * Marks the form as touched before the outcome is known, so the button stays enabled after a
   * failure too. Saving then sends no new position, unless an earlier attempt had found one.
   */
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
    // Read once, so that the request, the local change and the check for a vanished home all
    // concern the same id.
    const { home } = this.params()!;
    // The toast about a failed edit needs a failure with a response, and it is handed to
    // unlessGone instead of being shown directly. Other failures show nothing from here.
    this.saving.send<Partial<Home>>(
      this.save(home),
      (changes) => {
        this.say.toast('EditHomePage.success');
        // Comes before leaving, so that the page underneath finds the changed home when it
        // appears.
        this.homes.change(home, changes);
        return this.leave();
      },
      // Without a failure the user knows already why nothing was sent.
      (failure) =>
        failure &&
        hasResponse(failure) &&
        this.homes.unlessGone(home, () => this.say.toast('EditHomePage.editError')),
    );
  }

  /**
   * Puts the request together and returns it for saving.send to run. The record saver is given the
   * ways to load and find the home, to build the content, to tell whether an edit is already
   * saved, and to send it.
   */
  private save(home: string): Request<Partial<Home>> {
    // Without a new position the spread of undefined adds nothing. With a position alone the
    // result is lati and longi, and build puts the name of the record before them. A changed name
    // is spread after that one in build and so replaces it.
    const changes = { ...this.draft.changes(), ...this.newLocation() };
    return this.saveRecord(home, { load: this.homes.refresh }, () => this.homes.find(home), {
      // The cloud always takes a name: an unchanged one is sent as another phone may have set it.
      build: ({ display_name }) => ({ display_name, ...changes }),
      isSaved: isEditSaved,
      // The id is written after the content, so no field of the content can replace it.
      send: (cloud, content, ...callbacks) =>
        cloud.postEditHome({ ...content, home }, ...callbacks),
    });
  }

  /**
   * Code 1 gets a fixed text about enabling access. Any other code, or none, shows the message of
   * the failure itself, which is empty if there was none.
   */
  private showLocationError({ code, message = '' }: GeolocationFailure) {
    // No alert after the user has left the page.
    if (!this.isShown()) return;
    if (code === 1) this.say.alert('common.opps', 'EditHomePage.enable');
    else this.say.alert('common.error', message);
  }
}
