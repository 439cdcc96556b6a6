import { inject } from '@angular/core';
import { DataService } from './data.service';

/** After that long the user has gone on, and whoever was told to act late would surprise him. */
export const orderLimitMs = 20_000;

/**
 * The cloud's calls as orders to one and the same thing: `order().postChangeLightsColor(...)`. A new one
 * withdraws the one before: nothing of it leaves any more, and its `err` hears that it was `withdrawn`.
 * One without an answer ends after 20 s, when the user reads that nobody knows whether it worked.
 */
export function newestOrder() {
  const ds = inject(DataService);
  let last = new AbortController();
  return () => {
    last.abort();
    last = new AbortController();
    return ds.as({ signal: last.signal, limitMs: orderLimitMs });
  };
}
