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
import { screenfuls } from './screenfuls';

const portion = 30;

/**
 * The part of a long list that is drawn; the rest costs nothing until its reader comes near. Whenever
 * a portion is drawn and there is more, `ui-list-end` stands below the rows.
 */
export function drawnPart<Item>(list: Signal<readonly Item[]>) {
  const limit = signal(portion);
  const rows = screenfuls(computed(() => list().slice(0, limit())));
  return {
    rows,
    hasMore: computed(() => rows().length === limit() && limit() < list().length),
    drawMore: () => limit.update((count) => count + portion),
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
  readonly again = input(false);
  readonly near = output();

  constructor() {
    const end = inject<ElementRef<Element>>(ElementRef).nativeElement;
    let wasAway = false;
    // A busy phone tells of several moves at once.
    const watch = new IntersectionObserver((moves) => {
      wasAway ||= moves.some(({ isIntersecting }) => !isIntersecting);
      if (moves.at(-1)?.isIntersecting && (wasAway || !this.again())) this.near.emit();
    });
    afterNextRender(() => watch.observe(end));
    inject(DestroyRef).onDestroy(() => watch.disconnect());
  }
}
