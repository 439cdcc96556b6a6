import { signal } from '@angular/core';
import { detectSleep } from '../sleep-detector';

/** After this long the user no longer expects a command to follow the answer. */
export const answerTimeoutMs = 60_000;

/** Tells when the answer to a question that was asked now comes too late for a command. */
export function answerExpiry() {
  const askedMs = Date.now();
  const isOver = signal(false);
  const end = () => isOver.set(true);
  const sleep = detectSleep(end);
  const timer = setTimeout(end, answerTimeoutMs);
  return {
    /** Reads a signal, so that an effect can close the dialog. The clock counts if the timers are late. */
    hasExpired: () => isOver() || sleep.hasSlept() || Date.now() - askedMs >= answerTimeoutMs,
    stop: () => {
      clearTimeout(timer);
      sleep.stop();
    },
  };
}
