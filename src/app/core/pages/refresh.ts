import { inject, Service } from '@angular/core';
import { EventsService } from '../events.service';
import { onAppEvent, onAppEventWhileShown } from './on-app-event';

const staleAfterMs = 5 * 60_000;

/** Says when what the screens show has grown old: after some minutes, and at midnight. */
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

/** Runs each time that the cloud has come back, as long as the caller lives. */
export const whenOnline = (goOn: () => void) =>
  onAppEvent('wubo_internet', (status) => {
    // The status is stored when everyone has heard of it; until then reads answer from the cache.
    if (status === 'online') queueMicrotask(goOn);
  });

/**
 * Runs while the calling page is shown when things may have changed unseen: the phone woke up, has the
 * cloud again, or some minutes or midnight have passed. What is shown keeps its place meanwhile.
 */
export function onRefreshDue(goOn: () => void) {
  onAppEventWhileShown('wubo_internet', (status) => {
    // The status is stored when everyone has heard of it.
    if (status === 'online') queueMicrotask(goOn);
  });
  inject(StaleDataTimer);
  onAppEventWhileShown('data-stale', goOn);
  // Just woken, a phone may have no network yet.
  onAppEventWhileShown('__resumed', () => navigator.onLine && goOn());
}
