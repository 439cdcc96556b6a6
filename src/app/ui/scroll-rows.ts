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
 * The part of a long list that is drawn; the rest costs nothing until its reader comes near. Whenever
 * a portion is drawn and there is more, `ui-list-end` stands below the rows.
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

/** Tells when the end of what is drawn of a list is less than a screen away. */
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
  /** Tells it only to who has gone away from the end meanwhile. */
  readonly onlyOnReturn = input(false);
  readonly approached = output();

  constructor() {
    const element = inject<ElementRef<Element>>(ElementRef).nativeElement;
    let wasAway = false;
    // A busy phone tells of several moves at once.
    const watch = new IntersectionObserver((moves) => {
      wasAway ||= moves.some(({ isIntersecting }) => !isIntersecting);
      if (moves.at(-1)?.isIntersecting && (wasAway || !this.onlyOnReturn())) this.approached.emit();
    });
    afterNextRender(() => watch.observe(element));
    inject(DestroyRef).onDestroy(() => watch.disconnect());
  }
}
