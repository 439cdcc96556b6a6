import { afterNextRender, computed, inject, Injector, Signal, signal } from '@angular/core';
import { IonContent } from '@ionic/angular/ion-content';
import { GuideSection, createGuideSections } from '../programme/guide-section';
import { AiringAction, isPast } from '../programme/programme-card';
import { GuideFilters } from './guide-filters';
import { RowData } from './programme-row';

interface Options {
  /** What the tab is for. Where it is to watch, a single type has a row for each language too. */
  action: AiringAction;
  renderedRows: Signal<readonly { list: RowData }[]>;
}

/**
 * The rows of a tab, of which each reads itself when it is drawn: as many as fill the screen, then one
 * more whenever the user comes near the end and the last one has its answer.
 */
export function lazyRows({ action, renderedRows }: Options) {
  const content = inject(IonContent);
  const filters = inject(GuideFilters);
  const injector = inject(Injector);
  /** Turning the phone changes nothing. */
  const initialCount = screen.width > 650 ? 5 : 4;
  const count = signal(initialCount);
  const sections = signal<readonly GuideSection[]>([]);
  return {
    visibleSections: computed(() => sections().slice(0, count())),
    hasNext: computed(
      () => count() < sections().length && renderedRows().at(-1)?.list.status() !== 'loading',
    ),
    showNext: () => count.update((now) => now + 1),
    /** Rows that the filters leave as they are read anew, all others make room for new ones. */
    reset() {
      count.set(initialCount);
      sections.set(createGuideSections(filters.types(), filters.languages(), action === 'watch'));
      // The tab on view before has scrolled the page.
      afterNextRender({ write: () => void content.scrollToTop() }, { injector });
    },
    /** Reads those rows anew that time has gone past. */
    refreshOutdated() {
      for (const { list } of renderedRows()) if (list.value()?.some(isPast(action))) list.load();
    },
  };
}
