/*
 * Turns typed text into a list of matching programmes. The search bar waits for a pause of 200 ms,
 * then search stores the text in sought and starts found, whose request reads that signal. Entries
 * of the answer without a doc are dropped. The rest flows through hits into drawn, which gives the
 * template further rows as the end of the list comes near. A row's event leads to open, which
 * passes the programme on with the box that the modal was given.
 */
import { Component, computed, inject, input, signal } from '@angular/core';
import { IonContent } from '@ionic/angular/ion-content';
import { IonList } from '@ionic/angular/ion-list';
import { IonSearchbar } from '@ionic/angular/ion-searchbar';
import { TranslatePipe } from '@ngx-translate/core';
import { Programme } from '../../core/model/guide';
import { cloudData } from '../../core/pages/cloud-data';
import { DataService } from '../../core/rest/data.service';
import { scrollRows, ListEnd } from '../../ui/scroll-rows';
import { ModalHeader } from '../../ui/modal-header';
import { DataStatusRow } from '../../ui/data-status-row';
import { GuideBox } from '../box/guide-box';
import { ProgrammeEntry } from './programme-entry';
import { programmeOpener } from './programme-opener';

/** Finds programmes by their titles. */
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
      @if (sought()) {
        @if (hits().length) {
          <h2 class="group-heading">{{ 'SearchModalPage.searchResult' | translate }}</h2>
        }
        <ion-list>
          @for (hit of drawn.rows(); track hit) {
            <guide-programme-entry [programme]="hit.program" (more)="open(hit)" />
          }
          <ui-reading-row [data]="found" [emptyText]="'SearchModalPage.none' | translate" />
        </ion-list>
        @if (drawn.hasMore()) {
          <ui-list-end (approached)="drawn.renderMore()" />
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
  readonly box = input.required<GuideBox>();
  private readonly ds = inject(DataService).background;
  private readonly openProgram = programmeOpener();

  /**
   * While this is empty, the template shows neither results nor a status row.
   */
  protected readonly sought = signal('');
  /** What was found for the text before stays until the answer is there. */
  protected readonly found = cloudData<Programme[]>((ok, err) =>
    this.ds.getSearchPrograms(
      this.sought(),
      (hits) => ok(hits.flatMap(({ doc }) => doc ?? [])),
      err,
      false,
    ),
  );
  /**
   * Falls back to an empty list while there is no value, so the heading stays hidden.
   */
  protected readonly hits = computed(() => this.found.value() ?? []);
  /**
   * Takes the computed itself rather than its value, so it can follow later answers. Must stay
   * below hits, as field initialisers run from top to bottom.
   */
  protected readonly drawn = scrollRows(this.hits);

  protected search(text: string) {
    // Set before loading, because the request takes its text from this signal and not from an
    // argument.
    this.sought.set(text);
    if (text) this.found.load();
    else this.found.reset();
  }

  protected open = ({ programid, program: { mainprogramid } }: Programme) =>
    this.openProgram({ programid, mainprogramid }, this.box());
}
