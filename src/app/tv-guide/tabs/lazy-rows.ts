import { afterNextRender, computed, inject, Injector, Signal, signal } from '@angular/core';
import { IonContent } from '@ionic/angular/ion-content';
import { GuideSection, createGuideSections } from '../programme/guide-section';
import { AiringAction, isTooLateFor } from '../programme/programme-card';
import { GuideFilters } from './guide-filters';
import { RowData } from './programme-row';

interface Options {
  /** The tab's action. For 'watch', a single type also has a section for each language. */
  action: AiringAction;
  renderedRows: Signal<readonly { list: RowData }[]>;
}

/**
 * Renders a tab's rows step by step, since each loads its own data: first as many as fill the
 * screen, then one more whenever the end comes near and the last one has loaded.
 */
export function lazyRows({ action, renderedRows }: Options) {
  const content = inject(IonContent);
  const filters = inject(GuideFilters);
  const injector = inject(Injector);
  /** Evaluated once: rotating the phone does not change it. */
  const initialCount = screen.width > 650 ? 5 : 4;
  const count = signal(initialCount);
  const sections = signal<readonly GuideSection[]>([]);
  return {
    visibleSections: computed(() => sections().slice(0, count())),
    hasNext: computed(
      () => count() < sections().length && renderedRows().at(-1)?.list.status() !== 'loading',
    ),
    showNext: () => count.update((current) => current + 1),
    /** Rows of unchanged sections stay and reload, others are replaced. */
    reset() {
      count.set(initialCount);
      sections.set(createGuideSections(filters.types(), filters.languages(), action === 'watch'));
      // The page may be scrolled from another tab.
      afterNextRender({ write: () => void content.scrollToTop() }, { injector });
    },
    /** Reloads rows with airings whose time is over. */
    refreshOutdated() {
      for (const { list } of renderedRows())
        if (list.value()?.some(isTooLateFor(action))) list.load();
    },
  };
}
