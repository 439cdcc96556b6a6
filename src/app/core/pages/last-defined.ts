import { linkedSignal, Signal } from '@angular/core';

/** What `find` finds, or else what it found last: a page on its way out shows what it showed. */
export const lastDefined = <Value>(find: () => Value | undefined): Signal<Value | undefined> =>
  linkedSignal<Value | undefined, Value | undefined>({
    source: find,
    computation: (found, before) => found ?? before?.value,
  }).asReadonly();
