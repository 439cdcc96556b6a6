import { linkedSignal, Signal } from '@angular/core';

/** Keeps the last defined value, so that a page shows its record until it has closed. */
export const lastDefined = <Value>(read: () => Value | undefined): Signal<Value | undefined> =>
  linkedSignal<Value | undefined, Value | undefined>({
    source: read,
    computation: (value, before) => value ?? before?.value,
  }).asReadonly();
