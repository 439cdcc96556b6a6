import { whileAlive, whileShown } from './while-shown';

/** Runs each time that the cloud has come back, as long as the caller lives. */
export const whenOnline = (goOn: () => void) =>
  whileAlive('wubo_internet', (status) => {
    // The status is stored when everyone has heard of it; until then reads answer from the cache.
    if (status === 'online') queueMicrotask(goOn);
  });

/**
 * Runs while the calling page is shown when others may have changed things unseen: the phone woke up,
 * or has the cloud again.
 */
export function onReturn(goOn: () => void) {
  whileShown('wubo_internet', (status) => {
    // The status is stored when everyone has heard of it.
    if (status === 'online') queueMicrotask(goOn);
  });
  // Just woken, a phone may have no network yet.
  whileShown('__resumed', () => navigator.onLine && goOn());
}
