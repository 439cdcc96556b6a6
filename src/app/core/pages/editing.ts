import { computed, Signal, signal } from '@angular/core';

export interface Editing<Plan extends object> extends Signal<Plan> {
  /** What the user has changed, and nothing else. */
  readonly changes: Signal<Partial<Plan>>;
  change(values: Partial<Plan>): void;
}

/**
 * What a form shows of a record: the user's changes, and for all else the record as it is known now.
 * What is saved of it takes nothing back that another phone has changed meanwhile.
 */
export function editing<Plan extends object>(recorded: () => Plan): Editing<Plan> {
  const changes = signal<Partial<Plan>>({});
  const plan = computed(() => ({ ...recorded(), ...changes() }));
  const change = (values: Partial<Plan>) => {
    const known = new Map(Object.entries(recorded()));
    const isChanged = ([name, value]: [string, unknown]) =>
      JSON.stringify(value) !== JSON.stringify(known.get(name));
    const all = Object.entries({ ...changes(), ...values }).filter(isChanged);
    changes.set(Object.fromEntries(all) as Partial<Plan>);
  };
  return Object.assign(plan, { changes: changes.asReadonly(), change });
}
