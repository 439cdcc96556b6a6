import { computed } from '@angular/core';
import { toObservable } from '@angular/core/rxjs-interop';
import { filter, firstValueFrom } from 'rxjs';
import { Reading } from './reading';

/**
 * For a tap that needs what a screen reads: answers at once what is known, else as soon as it is, and
 * undefined when it cannot be had.
 */
export function known<Answer>({ value, state }: Pick<Reading<Answer>, 'value' | 'state'>) {
  const isSettled = computed(() => value() !== undefined || state() !== 'loading');
  const settled = toObservable(isSettled).pipe(filter(Boolean));
  return async (): Promise<Answer | undefined> => {
    if (!isSettled()) await firstValueFrom(settled, { defaultValue: true });
    return value();
  };
}
