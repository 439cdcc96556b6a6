import { computed, Signal, signal } from '@angular/core';
import { Err, Ok } from '../core/model/http-error';
import { oneAtATime } from '../core/pages/attempts';

/** A stored list whose items can be taken out: what is left is shown, and stays open until the cloud has it. */
export function editedList<Item>(
  stored: Signal<readonly Item[]>,
  save: (items: Item[], ok: Ok<unknown>, err: Err) => void,
) {
  const draft = signal<Item[] | undefined>(undefined);
  const saving = oneAtATime();
  return {
    items: computed(() => draft() ?? stored()),
    editing: computed(() => !!draft()),
    busy: saving.busy,
    remove: (item: Item) => draft.update((items) => items?.filter((one) => one !== item)),
    /** Begins to edit, or saves. */
    edit() {
      const items = draft();
      if (!items) return draft.set([...stored()]);
      if (items.length === stored().length) return draft.set(undefined);
      saving.send(
        (ok: Ok<unknown>, err) => save(items, ok, err),
        () => draft.set(undefined),
      );
    },
  };
}
