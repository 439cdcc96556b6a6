import { DestroyRef, inject } from '@angular/core';
import { onAppEvent } from './on-app-event';

/** An attempt at something that a device has to do in time, such as joining the network. */
export interface TimedAttempt {
  /** Calls the handler this long after the start of the attempt, unless it has ended. */
  after(ms: number, handler: () => void): void;
  /** Wraps a handler so that it is ignored once the attempt has ended. */
  ifCurrent: <Values extends unknown[]>(
    handler: (...values: Values) => void,
  ) => (...values: Values) => void;
  isCurrent(): boolean;
  /** Also cancels its timers. */
  end: () => void;
}

/**
 * Returns a function that starts attempts. Each ends the previous one, and the last one ends with the
 * calling page. Times include those during which the phone sleeps.
 */
export function timedAttempts(): () => TimedAttempt {
  let endCurrent = () => undefined as unknown;
  let runOverdue = () => undefined as unknown;
  inject(DestroyRef).onDestroy(() => endCurrent());
  onAppEvent('__resumed', () => runOverdue());

  return () => {
    endCurrent();
    const startedMs = Date.now();
    const timers = new Map<() => void, { dueMs: number; timer: ReturnType<typeof setTimeout> }>();
    let hasEnded = false;
    const runTimers = () => {
      const overdue = [...timers].filter(([, { dueMs }]) => dueMs <= Date.now());
      for (const [run] of overdue.sort(([, one], [, other]) => one.dueMs - other.dueMs)) run();
    };
    /** After a sleep, responses may arrive before the timers that are overdue. */
    const isCurrent = () => {
      runTimers();
      return !hasEnded;
    };
    const attempt: TimedAttempt = {
      after(ms, handler) {
        if (hasEnded) return;
        const run = () => {
          clearTimeout(timers.get(run)?.timer);
          if (timers.delete(run)) handler();
        };
        const dueMs = startedMs + ms;
        timers.set(run, { dueMs, timer: setTimeout(run, dueMs - Date.now()) });
      },
      ifCurrent:
        (handler) =>
        (...values) => {
          if (isCurrent()) handler(...values);
        },
      isCurrent,
      end: () => {
        hasEnded = true;
        for (const { timer } of timers.values()) clearTimeout(timer);
        timers.clear();
      },
    };
    endCurrent = attempt.end;
    // Timers pause while the phone sleeps.
    runOverdue = runTimers;
    return attempt;
  };
}
