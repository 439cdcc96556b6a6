import { DestroyRef, inject } from '@angular/core';
import { onAppEvent } from './on-app-event';

/** One try at something that a device has to do, such as joining the network. */
export interface TimedAttempt {
  /** Acts so long after the start, however long the steps before took, unless the attempt has ended. */
  after(ms: number, act: () => void): void;
  /** Lets answers through only as long as the attempt lasts. */
  ifCurrent: <Values extends unknown[]>(
    handler: (...values: Values) => void,
  ) => (...values: Values) => void;
  isCurrent(): boolean;
  /** Whatever the attempt left pending does nothing any more. */
  end: () => void;
}

/**
 * Starts attempts, each of which ends the one before it; the last one ends with the calling page.
 * Limits count the time during which the phone slept.
 */
export function timedAttempts(): () => TimedAttempt {
  let end = () => undefined as unknown;
  let catchUp = () => undefined as unknown;
  inject(DestroyRef).onDestroy(() => end());
  onAppEvent('__resumed', () => catchUp());

  return () => {
    end();
    const started = Date.now();
    const limits = new Map<() => void, { at: number; timer: ReturnType<typeof setTimeout> }>();
    let current = true;
    const attempt: TimedAttempt = {
      after(ms, act) {
        if (!current) return;
        const due = () => {
          clearTimeout(limits.get(due)?.timer);
          if (limits.delete(due)) act();
        };
        const at = started + ms;
        limits.set(due, { at, timer: setTimeout(due, at - Date.now()) });
      },
      ifCurrent:
        (handler) =>
        (...values) => {
          if (current) handler(...values);
        },
      isCurrent: () => current,
      end: () => {
        current = false;
        for (const { timer } of limits.values()) clearTimeout(timer);
        limits.clear();
      },
    };
    end = attempt.end;
    catchUp = () => {
      const due = [...limits].filter(([, { at }]) => at <= Date.now());
      for (const [act] of due.sort(([, one], [, other]) => one.at - other.at)) act();
    };
    return attempt;
  };
}
