import { signal, Signal, WritableSignal } from '@angular/core';
import { Err, Ok } from '../model/http-error';
import { newestOnly } from './attempts';
import { whenOnline } from './when-online';

export interface Reading<Answer> {
  /** What was read last; shared records may be changed in place and set again. */
  readonly value: WritableSignal<Answer | undefined>;
  readonly state: Signal<'loading' | 'failed' | 'read'>;
  /** Reads anew. What is shown stays until the answer is there, also when there is none. */
  load(): void;
  /** Shows again what was changed in place. An answer under way may not know of it: that is asked for anew. */
  changed(): void;
}

/**
 * What a screen reads from the cloud, and how far it is; `ui-reading-row` shows the latter. Late
 * answers to an earlier reading are dropped, and what failed is read again when the cloud is back.
 */
export function reading<Answer>(request: (ok: Ok<Answer>, err: Err) => void): Reading<Answer> {
  const value = signal<Answer | undefined>(undefined, { equal: () => false });
  const state = signal<'loading' | 'failed' | 'read'>('loading');
  const newest = newestOnly();
  let failed = false;
  let isAsking = false;

  const load = () => {
    failed = false;
    isAsking = true;
    if (value() === undefined) state.set('loading');
    const settle = newest((outcome: { answer: Answer } | undefined) => {
      failed = !outcome;
      isAsking = false;
      if (outcome) value.set(outcome.answer);
      state.set(value() === undefined ? 'failed' : 'read');
    });
    request(
      (answer) => settle({ answer }),
      () => settle(undefined),
    );
  };
  const changed = () => {
    value.update((known) => known);
    if (isAsking) load();
  };
  whenOnline(() => failed && load());
  return { value, state: state.asReadonly(), load, changed };
}
