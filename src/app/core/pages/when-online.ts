import { whileAlive } from './while-shown';

/** Runs each time that the cloud has come back, as long as the caller lives. */
export const whenOnline = (goOn: () => void) =>
  whileAlive('wubo_internet', (status) => {
    // The status is stored when everyone has heard of it; until then reads answer from the cache.
    if (status === 'online') queueMicrotask(goOn);
  });
