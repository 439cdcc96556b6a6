import { inject } from '@angular/core';
import { DataService } from './data.service';

/**
 * After that long the user reads that no answer came, once the cloud was looked for. Whoever was told to
 * act later would surprise him.
 */
export const commandTimeoutMs = 9000;

/**
 * The cloud's calls as orders to one and the same thing: `order().postChangeLightsColor(...)`. A new one
 * withdraws the one before: nothing of it leaves any more, and its `err` hears that it was `withdrawn`.
 * One without an answer ends after some seconds, when the user reads that nobody knows whether it worked.
 */
export function latestCommand() {
  const ds = inject(DataService);
  let last = new AbortController();
  return () => {
    last.abort();
    last = new AbortController();
    return ds.withOptions({ signal: last.signal, timeoutMs: commandTimeoutMs });
  };
}
