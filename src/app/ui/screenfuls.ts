import { afterRenderEffect, computed, Signal, signal } from '@angular/core';
import { afterFrame } from '../core/after-frame';

const screenful = 6;

/** Draws a long list a screenful a frame: its beginning is seen at once, however much follows. */
export function screenfuls<Item>(list: Signal<readonly Item[]>): Signal<readonly Item[]> {
  const shown = signal(screenful);
  afterRenderEffect(() => {
    if (shown() < list().length) afterFrame(() => shown.update((count) => count + screenful));
  });
  return computed(() => list().slice(0, shown()));
}
