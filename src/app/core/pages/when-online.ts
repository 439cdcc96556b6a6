import { whileAlive } from './while-shown';

/** Runs each time that the cloud has come back, as long as the caller lives. */
export const whenOnline = (goOn: () => void) =>
  whileAlive('wubo_internet', (status) => {
    if (status === 'online') goOn();
  });
