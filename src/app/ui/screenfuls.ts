import { afterRenderEffect, computed, linkedSignal, Signal } from '@angular/core';
import { afterFrame } from '../core/pages/after-frame';

const screenful = 6;
/** A page that is sliding in needs its first frames for itself. */
const pauseMs = 100;

/**
 * Draws a long list a screenful a frame: `atOnce` items are seen at once, however many follow. A list
 * that takes the place of another one begins with as many as were drawn of that.
 */
export function screenfuls<Item>(
  list: Signal<readonly Item[]>,
  atOnce = screenful,
): Signal<readonly Item[]> {
  const shown = linkedSignal<readonly Item[], number>({
    source: list,
    computation: (_, before) =>
      Math.max(atOnce, Math.min(before?.value ?? 0, before?.source.length ?? 0)),
  });
  const go = () => afterFrame(() => shown.update((count) => count + screenful));
  afterRenderEffect(() => {
    if (shown() >= list().length) return;
    if (shown() === atOnce) setTimeout(go, pauseMs);
    else go();
  });
  return computed(() => list().slice(0, shown()));
}
