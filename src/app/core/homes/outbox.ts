import { inject } from '@angular/core';
import { HttpErrorObject } from '../model/http-error';
import { whenOnline } from '../pages/refresh';
import { CloudApi, DataService } from '../rest/data.service';
import { isRetryable, backoffMs } from '../rest/backoff';
import { LocalService } from '../storage/local.service';
import { Secrets, OutboxKey } from '../storage/secrets';

/**
 * What the cloud has yet to hear, by an id. The phone keeps it until then, also over a restart, and tells
 * it again and again. `send` tells one item, and answers why that failed.
 */
export function outbox<Item>(
  name: OutboxKey,
  sendItem: (ds: CloudApi, id: string, item: Item) => Promise<HttpErrorObject | undefined>,
) {
  const ds = inject(DataService);
  const local = inject(LocalService);
  const secrets = inject(Secrets);
  let failures = 0;
  let next: ReturnType<typeof setTimeout> | undefined;

  const all = () => (secrets.get(name) ?? {}) as Record<string, Item>;
  const get = (id: string): Item | undefined => all()[id];
  const put = (id: string, item: Item) => secrets.set(name, { ...all(), [id]: item });
  const remove = (id: string) => {
    const { [id]: _, ...others } = all();
    secrets.set(name, others);
  };

  /** Answers whether the cloud has heard it. */
  const send = async (id: string): Promise<boolean> => {
    const item = get(id);
    if (!item) return true;
    // A lost answer would pass for the return of the cloud, upon which all is told again without a pause.
    const failure = await sendItem(ds.background.withOptions({ silent: true }), id, item);
    if (failure && ![403, 404].includes(failure.status)) {
      if (isRetryable(failure)) scheduleRetry();
      return false;
    }
    // Refused so, it belongs to a device that is no longer the user's.
    if (get(id) === item) remove(id);
    return !failure;
  };

  /** Tells what was left over. */
  const flush = async () => {
    if (!local.getToken()) return;
    const told = await Promise.all(Object.keys(all()).map(send));
    if (told.every(Boolean)) failures = 0;
  };

  /** While the cloud is away, its return counts. */
  const scheduleRetry = () => {
    clearTimeout(next);
    if (local.getInternetStatus() === 'offline') return;
    next = setTimeout(() => void flush(), backoffMs(failures++));
  };

  whenOnline(() => void flush());
  return { get, put, remove, send, flush };
}
