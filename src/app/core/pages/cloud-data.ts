import { signal, Signal, WritableSignal } from '@angular/core';
import { Err, Ok } from '../model/http-error';
import { latestOnly } from './exclusive-request';
import { whenOnline } from './refresh';

export interface CloudData<Answer> {
  /** The last response; may also be changed by the caller. */
  readonly value: WritableSignal<Answer | undefined>;
  readonly status: Signal<'loading' | 'failed' | 'loaded'>;
  /**
   * Loads again, keeping the value until then. `onEnd` is told whether the newest value was loaded, also
   * when a later call has replaced this one.
   */
  load(onEnd?: (isLoaded: boolean) => void): void;
  /** Call after changing the value: a response under way, which lacks the change, is requested again. */
  markChanged(): void;
  /** Clears the value and ignores a response under way, for example when the home changes. */
  reset(): void;
}

/**
 * Data that a screen loads from the cloud, with a status for `ui-data-status-row`. Only the latest
 * request counts, and a failed one is repeated when the cloud is back.
 */
export function cloudData<Answer>(
  request: (ok: Ok<Answer>, err: Err) => void,
  /** Called before the value changes; `askedMs` is the `performance.now()` time of the request. */
  onAnswer: (answer: Answer, origin: 'server' | undefined, askedMs: number) => void = () =>
    undefined,
): CloudData<Answer> {
  const value = signal<Answer | undefined>(undefined, { equal: () => false });
  const status = signal<'loading' | 'failed' | 'loaded'>('loading');
  const ifLatest = latestOnly();
  let waiting: ((isLoaded: boolean) => void)[] = [];
  let hasFailed = false;
  let isLoading = false;

  const callWaiting = (isLoaded: boolean) => {
    const callbacks = waiting;
    waiting = [];
    for (const onEnd of callbacks) onEnd(isLoaded);
  };
  const load = (onEnd?: (isLoaded: boolean) => void) => {
    if (onEnd) waiting.push(onEnd);
    hasFailed = false;
    isLoading = true;
    const askedMs = performance.now();
    if (value() === undefined) status.set('loading');
    const finish = ifLatest((response?: Parameters<Ok<Answer>>) => {
      hasFailed = !response;
      isLoading = false;
      if (response) {
        const [answer, origin] = response;
        onAnswer(answer, origin, askedMs);
        value.set(answer);
      }
      status.set(value() === undefined ? 'failed' : 'loaded');
      callWaiting(!!response);
    });
    request(
      (...response) => finish(response),
      () => finish(),
    );
  };
  const markChanged = () => {
    // The value may have been changed in place: notifies its readers.
    value.update((current) => current);
    if (isLoading) load();
  };
  const reset = () => {
    ifLatest(() => undefined);
    hasFailed = false;
    isLoading = false;
    value.set(undefined);
    status.set('loading');
    callWaiting(false);
  };
  // Deferred, because the page may load everything again itself.
  whenOnline(() => queueMicrotask(() => hasFailed && load()));
  return { value, status: status.asReadonly(), load, markChanged, reset };
}
