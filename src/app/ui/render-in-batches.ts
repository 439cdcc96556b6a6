import { afterRenderEffect, computed, linkedSignal, Signal } from '@angular/core';
import { afterFrame } from '../core/pages/after-frame';

const batchSize = 6;
/** A page that is sliding in needs its first frames for itself. */
const firstPauseMs = 100;

/**
 * Draws a long list a screenful a frame: `atOnce` items are seen at once, however many follow. A list
 * that takes the place of another one begins with as many as were drawn of that.
 */
export function renderInBatches<Item>(
  list: Signal<readonly Item[]>,
  firstBatch = batchSize,
): Signal<readonly Item[]> {
  const renderedCount = linkedSignal<readonly Item[], number>({
    source: list,
    computation: (_, before) =>
      Math.max(firstBatch, Math.min(before?.value ?? 0, before?.source.length ?? 0)),
  });
  const renderNextBatch = () =>
    afterFrame(() => renderedCount.update((count) => count + batchSize));
  afterRenderEffect(() => {
    if (renderedCount() >= list().length) return;
    if (renderedCount() === firstBatch) setTimeout(renderNextBatch, firstPauseMs);
    else renderNextBatch();
  });
  return computed(() => list().slice(0, renderedCount()));
}
