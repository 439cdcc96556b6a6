import { afterNextRender, computed, inject, Injector, Signal, signal } from '@angular/core';
import { IonContent } from '@ionic/angular/ion-content';
import { GuideRow, guideRows } from '../programme/guide-row';
import { Deed, isPast } from '../programme/programme-card';
import { GuideFilters } from './guide-filters';
import { RowReading } from './programme-row';

interface Options {
  /** What the tab is for. Where it is to watch, a single type has a row for each language too. */
  deed: Deed;
  drawn: Signal<readonly { list: RowReading }[]>;
}

/**
 * The rows of a tab, of which each reads itself when it is drawn: as many as fill the screen, then one
 * more whenever the user comes near the end and the last one has its answer.
 */
export function rowsInTurn({ deed, drawn }: Options) {
  const content = inject(IonContent);
  const filters = inject(GuideFilters);
  const injector = inject(Injector);
  /** Turning the phone changes nothing. */
  const first = screen.width > 650 ? 5 : 4;
  const count = signal(first);
  const rows = signal<readonly GuideRow[]>([]);
  return {
    shown: computed(() => rows().slice(0, count())),
    hasNext: computed(() => count() < rows().length && drawn().at(-1)?.list.status() !== 'loading'),
    drawNext: () => count.update((now) => now + 1),
    /** Rows that the filters leave as they are read anew, all others make room for new ones. */
    begin() {
      count.set(first);
      rows.set(guideRows(filters.types(), filters.languages(), deed === 'watch'));
      // The tab on view before has scrolled the page.
      afterNextRender({ write: () => void content.scrollToTop() }, { injector });
    },
    /** Reads those rows anew that time has gone past. */
    renew() {
      for (const { list } of drawn()) if (list.value()?.some(isPast(deed))) list.load();
    },
  };
}
