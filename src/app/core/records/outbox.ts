import { inject } from '@angular/core';
import { HttpErrorObject } from '../model/http-error';
import { onAppEvent } from '../pages/on-app-event';
import { whenOnline } from '../pages/refresh';
import { CloudApi, DataService } from '../rest/data.service';
import { isRetryable, backoffMs } from '../rest/backoff';
import { LocalService } from '../storage/local.service';
import { Secrets, OutboxKey } from '../storage/secrets';

/**
 * Persistent outbox: its items survive a restart and are retried until the cloud accepts them. `sendItem`
 * resolves to the failure, if any.
 */
export function outbox<Item>(
  name: OutboxKey,
  sendItem: (ds: CloudApi, id: string, item: Item) => Promise<HttpErrorObject | undefined>,
) {
  const ds = inject(DataService);
  const local = inject(LocalService);
  const secrets = inject(Secrets);
  let failures = 0;
  let retryTimer: ReturnType<typeof setTimeout> | undefined;

  const all = () => (secrets.get(name) ?? {}) as Record<string, Item>;
  const get = (id: string): Item | undefined => all()[id];
  const put = (id: string, item: Item) => secrets.set(name, { ...all(), [id]: item });
  // Not deleted: an older item may be read later, when the secure storage works again.
  const remove = (id: string) => secrets.set(name, { ...all(), [id]: undefined });

  /** Resolves to whether the cloud has accepted the item. */
  const send = async (id: string): Promise<boolean> => {
    const item = get(id);
    if (!item) return true;
    // Silent: otherwise a failure would trigger `whenOnline`, which sends everything again at once.
    const failure = await sendItem(ds.background.withOptions({ silent: true }), id, item);
    if (failure && ![403, 404].includes(failure.status)) {
      if (isRetryable(failure)) scheduleRetry();
      return false;
    }
    // After a 403 or 404 the device no longer belongs to the user.
    if (get(id) === item) remove(id);
    return !failure;
  };

  /** Sends all items. */
  const flush = async () => {
    if (!local.getToken()) return;
    const results = await Promise.all(Object.keys(all()).map(send));
    if (results.every(Boolean)) failures = 0;
  };

  /** Offline, `whenOnline` starts the next attempt. */
  const scheduleRetry = () => {
    clearTimeout(retryTimer);
    if (local.getInternetStatus() === 'offline') return;
    retryTimer = setTimeout(() => void flush(), backoffMs(failures++));
  };

  whenOnline(() => void flush());
  // The user may have left items behind when they signed out.
  onAppEvent('signed-in', () => void flush());
  return { get, put, remove, send, flush };
}
