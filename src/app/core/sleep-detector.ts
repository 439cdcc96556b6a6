/** Timers pause while the phone sleeps: a longer gap between two ticks means that it slept. */
const sleepGapMs = 3000;
const tickMs = 500;

export interface SleepDetector {
  /** Whether the phone has slept since the detector was started. Pausing the application does not count. */
  hasSlept: () => boolean;
  stop: () => void;
}

/** `onSleep` is called once, when the phone has woken up. */
export function detectSleep(onSleep: () => void = () => undefined): SleepDetector {
  let awakeMs = Date.now();
  // Setting the clock back is a jump, too.
  const hasSlept = () => Math.abs(Date.now() - awakeMs) > sleepGapMs;
  const timer = setInterval(() => {
    if (!hasSlept()) return void (awakeMs = Date.now());
    clearInterval(timer);
    awakeMs = -Infinity;
    onSleep();
  }, tickMs);
  return { hasSlept, stop: () => clearInterval(timer) };
}
