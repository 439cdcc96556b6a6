import { afterRenderEffect, computed, Signal, signal } from '@angular/core';
import { afterFrame } from '../core/pages/after-frame';

const screenful = 6;
/** A page that is sliding in needs its first frames for itself. */
const pauseMs = 100;

/** Draws a long list a screenful a frame: `atOnce` items are seen at once, however many follow. */
export function screenfuls<Item>(
  list: Signal<readonly Item[]>,
  atOnce = screenful,
): Signal<readonly Item[]> {
  const shown = signal(atOnce);
  const go = () => afterFrame(() => shown.update((count) => count + screenful));
  afterRenderEffect(() => {
    // The next list is another one.
    if (!list().length) shown.set(atOnce);
    if (shown() >= list().length) return;
    if (shown() === atOnce) setTimeout(go, pauseMs);
    else go();
  });
  return computed(() => list().slice(0, shown()));
}
