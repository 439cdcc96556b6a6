import { computed, Signal, signal } from '@angular/core';

export interface FormDraft<Fields extends object> extends Signal<Fields> {
  /** What the user has changed, and nothing else. */
  readonly changes: Signal<Partial<Fields>>;
  change(values: Partial<Fields>): void;
}

/**
 * What a form shows of a record: the user's changes, and for all else the record as it is known now.
 * What is saved of it takes nothing back that another phone has changed meanwhile.
 */
export function formDraft<Fields extends object>(stored: () => Fields): FormDraft<Fields> {
  const changes = signal<Partial<Fields>>({});
  const draft = computed(() => ({ ...stored(), ...changes() }));
  const change = (values: Partial<Fields>) => {
    const known = new Map(Object.entries(stored()));
    const isChanged = ([name, value]: [string, unknown]) =>
      JSON.stringify(value) !== JSON.stringify(known.get(name));
    const all = Object.entries({ ...changes(), ...values }).filter(isChanged);
    changes.set(Object.fromEntries(all) as Partial<Fields>);
  };
  return Object.assign(draft, { changes: changes.asReadonly(), change });
}
