import { inject, Service } from '@angular/core';
import { EventsService } from '../events.service';
import { onAppEvent, onAppEventWhileShown } from './on-app-event';

const staleAfterMs = 5 * 60_000;

/** Publishes `data-stale` every few minutes and at midnight, while the application is visible. */
@Service()
class StaleDataTimer {
  constructor() {
    const events = inject(EventsService);
    let refreshedAt = new Date();
    setInterval(() => {
      const now = new Date();
      const isFresh = +now - +refreshedAt < staleAfterMs && now.getDate() === refreshedAt.getDate();
      if (isFresh || document.hidden) return;
      refreshedAt = now;
      events.publish('data-stale');
    }, 10_000);
  }
}

/** Calls the handler whenever the cloud is back, until the caller is destroyed. */
export const whenOnline = (handler: () => void) =>
  onAppEvent('wubo_internet', (status) => {
    // The new status is stored only after all handlers have run; until then requests use the cache.
    if (status === 'online') queueMicrotask(handler);
  });

/**
 * Calls the handler when the data of the shown page may be old: when the cloud is back or the phone wakes
 * up, every few minutes, at midnight, and some time after an edit without an answer.
 */
export function onRefreshDue(handler: () => void) {
  onAppEventWhileShown('wubo_internet', (status) => {
    // The new status is stored only after all handlers have run.
    if (status === 'online') queueMicrotask(handler);
  });
  inject(StaleDataTimer);
  onAppEventWhileShown('data-stale', handler);
  // A phone that has just woken up may have no network yet.
  onAppEventWhileShown('__resumed', () => navigator.onLine && handler());
}
