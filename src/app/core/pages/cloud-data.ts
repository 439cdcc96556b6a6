import { signal, Signal, WritableSignal } from '@angular/core';
import { Err, Ok } from '../model/http-error';
import { latestOnly } from './exclusive-request';
import { whenOnline } from './refresh';

export interface CloudData<Answer> {
  /** What was read last; shared records may be changed in place and set again. */
  readonly value: WritableSignal<Answer | undefined>;
  readonly status: Signal<'loading' | 'failed' | 'read'>;
  /**
   * Reads anew. What is shown stays until the answer is there, also when there is none; then `ended`
   * goes on in any case.
   */
  load(ended?: () => void): void;
  /** Shows again what was changed in place. An answer under way may not know of it: that is asked for anew. */
  markChanged(): void;
  /** For what belonged to another home or user: also the answer under way is dropped. */
  reset(): void;
}

/**
 * What a screen reads from the cloud, and how far it is; `ui-data-status-row` shows the latter. Late
 * answers to an earlier reading are dropped, and what failed is read again when the cloud is back.
 * `taken` goes on with each answer that counts, before it is shown, and learns when it was asked for,
 * by `performance.now()`.
 */
export function cloudData<Answer>(
  request: (ok: Ok<Answer>, err: Err) => void,
  onAnswer: (answer: Answer, origin: 'server' | undefined, askedMs: number) => void = () =>
    undefined,
): CloudData<Answer> {
  const value = signal<Answer | undefined>(undefined, { equal: () => false });
  const status = signal<'loading' | 'failed' | 'read'>('loading');
  const newest = latestOnly();
  let failed = false;
  let isAsking = false;

  const load = (ended?: () => void) => {
    failed = false;
    isAsking = true;
    const askedMs = performance.now();
    if (value() === undefined) status.set('loading');
    const settle = newest((outcome?: Parameters<Ok<Answer>>) => {
      failed = !outcome;
      isAsking = false;
      if (outcome) {
        const [answer, origin] = outcome;
        onAnswer(answer, origin, askedMs);
        value.set(answer);
      }
      status.set(value() === undefined ? 'failed' : 'read');
    });
    request(
      (...answer) => {
        settle(answer);
        ended?.();
      },
      () => {
        settle();
        ended?.();
      },
    );
  };
  const markChanged = () => {
    value.update((known) => known);
    if (isAsking) load();
  };
  const reset = () => {
    newest(() => undefined);
    failed = isAsking = false;
    value.set(undefined);
    status.set('loading');
  };
  // After the page, which may read all of it anew itself.
  whenOnline(() => queueMicrotask(() => failed && load()));
  return { value, status: status.asReadonly(), load, markChanged, reset };
}
