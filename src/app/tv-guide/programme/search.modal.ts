/*
 * Looks up programmes in the cloud while the user types and shows them in portions. Each debounced
 * input goes to search, which either loads results for the new text or, if the field was emptied,
 * resets them. The request reads searchText, drops hits that carry no doc and delivers the others
 * to results. From there hits and visibleHits derive what the template draws. Choosing an entry
 * calls open, which needs the set-top box that the modal received as input.
 */
import { Component, computed, inject, input, signal } from '@angular/core';
import { IonContent } from '@ionic/angular/ion-content';
import { IonList } from '@ionic/angular/ion-list';
import { IonSearchbar } from '@ionic/angular/ion-searchbar';
import { TranslatePipe } from '@ngx-translate/core';
import { Airing } from '../../core/model/guide';
import { cloudData } from '../../core/pages/cloud-data';
import { DataService } from '../../core/rest/data.service';
import { scrollRows, ListEnd } from '../../ui/scroll-rows';
import { ModalHeader } from '../../ui/modal-header';
import { DataStatusRow } from '../../ui/data-status-row';
import { SetTopBox } from '../set-top-box/set-top-box';
import { ProgrammeEntry } from './programme-entry';
import { programmeOpener } from './programme-opener';

/** Searches programmes by title. */
@Component({
  selector: 'page-search-modal',
  imports: [
    IonContent,
    IonList,
    IonSearchbar,
    ListEnd,
    ModalHeader,
    ProgrammeEntry,
    DataStatusRow,
    TranslatePipe,
  ],
  template: `
    <ui-modal-header [title]="'SearchModalPage.title' | translate" />
    <ion-content class="narrow">
      <ion-searchbar
        [debounce]="200"
        [placeholder]="'SearchModalPage.search' | translate"
        (ionInput)="search($event.detail.value ?? '')"
      />
      @if (searchText()) {
        @if (hits().length) {
          <h2 class="group-heading">{{ 'SearchModalPage.searchResult' | translate }}</h2>
        }
        <ion-list>
          @for (hit of visibleHits.rows(); track hit) {
            <guide-programme-entry [programme]="hit.program" (showDetails)="open(hit)" />
          }
          <ui-data-status-row [data]="results" [emptyText]="'SearchModalPage.none' | translate" />
        </ion-list>
        @if (visibleHits.hasMore()) {
          <ui-list-end (approached)="visibleHits.renderMore()" />
        }
      }
    </ion-content>
  `,
  styles: `
    ion-searchbar {
      margin-block: var(--space-2) var(--space-4);
    }
  `,
})
export class SearchModalPage {
  readonly box = input.required<SetTopBox>();
  private readonly ds = inject(DataService).background;
  private readonly openProgram = programmeOpener();

  /**
   * Also decides whether the result area exists at all: an empty text hides it.
   */
  protected readonly searchText = signal('');
  /** Keeps the previous results until the new ones are loaded. */
  protected readonly results = cloudData<Airing[]>((ok, err) =>
    this.ds.getSearchPrograms(
      this.searchText(),
      (hits) => ok(hits.flatMap(({ doc }) => doc ?? [])),
      err,
      false,
    ),
  );
  /**
   * Without a value this is an empty list, so that reading its length in the template works before
   * the first response.
   */
  protected readonly hits = computed(() => this.results.value() ?? []);
  /**
   * Relies on hits being initialised above it; swapping the two fields would pass undefined.
   */
  protected readonly visibleHits = scrollRows(this.hits);

  protected search(text: string) {
    // The order matters: results reads this signal for its request, so loading first could search
    // for the previous text.
    this.searchText.set(text);
    if (text) this.results.load();
    else this.results.reset();
  }

  /**
   * The two ids come from different levels: programid from the airing, mainprogramid from the
   * programme nested in it.
   */
  protected open = ({ programid, program: { mainprogramid } }: Airing) =>
    this.openProgram({ programid, mainprogramid }, this.box());
}
