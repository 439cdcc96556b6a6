import {
  afterNextRender,
  Component,
  computed,
  DestroyRef,
  ElementRef,
  inject,
  input,
  output,
  Signal,
  signal,
} from '@angular/core';
import { renderInBatches } from './render-in-batches';

const batchSize = 30;

/**
 * Renders a long list while the user scrolls: show `rows`, and below them `ui-list-end` if
 * `hasMore`, which calls `renderMore`.
 */
export function scrollRows<Item>(list: Signal<readonly Item[]>) {
  const limit = signal(batchSize);
  const rows = renderInBatches(computed(() => list().slice(0, limit())));
  return {
    rows,
    hasMore: computed(() => rows().length === limit() && limit() < list().length),
    renderMore: () => limit.update((count) => count + batchSize),
  };
}

/** Emits when the end of a list is less than a screen away. */
@Component({
  selector: 'ui-list-end',
  template: '',
  styles: `
    :host {
      display: block;
      height: 100vh;
      margin-top: -100vh;
      visibility: hidden;
    }
  `,
})
export class ListEnd {
  /** Emits only when the user has scrolled away and comes back. */
  readonly onlyOnReturn = input(false);
  readonly approached = output();

  constructor() {
    const element = inject<ElementRef<Element>>(ElementRef).nativeElement;
    let wasAway = false;
    // A busy phone delivers several changes at once.
    const observer = new IntersectionObserver((entries) => {
      wasAway ||= entries.some(({ isIntersecting }) => !isIntersecting);
      const isNear = entries.at(-1)?.isIntersecting;
      if (isNear && (wasAway || !this.onlyOnReturn())) this.approached.emit();
    });
    afterNextRender(() => observer.observe(element));
    inject(DestroyRef).onDestroy(() => observer.disconnect());
  }
}
