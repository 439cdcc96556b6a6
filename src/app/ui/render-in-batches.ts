import { afterRenderEffect, computed, linkedSignal, Signal } from '@angular/core';
import { afterFrame } from '../core/pages/after-frame';

const batchSize = 6;
/** Leaves the first frames to the page transition. */
const firstPauseMs = 100;

/**
 * Renders a long list in batches, one a frame, `firstBatch` items at once. A new list starts with
 * as many items as were rendered of the one before.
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
