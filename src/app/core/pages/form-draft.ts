import { computed, Signal, signal } from '@angular/core';

export interface FormDraft<Fields extends object> extends Signal<Fields> {
  /** Only the fields that the user has changed. */
  readonly changes: Signal<Partial<Fields>>;
  change(values: Partial<Fields>): void;
}

/**
 * The fields of a form: the user's changes over the current record. Saving only the changes keeps what
 * another phone has changed meanwhile.
 */
export function formDraft<Fields extends object>(stored: () => Fields): FormDraft<Fields> {
  const changes = signal<Partial<Fields>>({});
  const draft = computed(() => ({ ...stored(), ...changes() }));
  const change = (values: Partial<Fields>) => {
    const storedValues = new Map(Object.entries(stored()));
    const isChanged = ([name, value]: [string, unknown]) =>
      JSON.stringify(value) !== JSON.stringify(storedValues.get(name));
    const changedFields = Object.entries({ ...changes(), ...values }).filter(isChanged);
    changes.set(Object.fromEntries(changedFields) as Partial<Fields>);
  };
  return Object.assign(draft, { changes: changes.asReadonly(), change });
}
