import { computed, Signal, signal } from '@angular/core';
import { Err, hasResponse, Ok } from '../core/model/http-error';
import { exclusiveRequest } from '../core/pages/exclusive-request';

/** What moods and patterns have in common: two that are called and look alike are the same. */
interface NamedLook {
  name?: string;
  color?: string;
  pattern?: unknown;
}

const keyOf = ({ name, color, pattern }: NamedLook) => JSON.stringify([name, color, pattern]);

/** Each of the others takes one like itself out. */
const subtract = <Item extends NamedLook>(items: readonly Item[], others: readonly Item[]) =>
  others.reduce<readonly Item[]>((left, other) => {
    const at = left.findIndex((one) => keyOf(one) === keyOf(other));
    return at < 0 ? left : left.toSpliced(at, 1);
  }, items);

/**
 * Does to the newest list what was done to the old one: what another phone stored meanwhile stays, and
 * what is stored already, its answer being lost, is not added again.
 */
const mergeChanges = <Item extends NamedLook>(
  newest: readonly Item[],
  old: readonly Item[],
  changed: readonly Item[],
): Item[] => [
  ...subtract(newest, subtract(old, changed)),
  ...subtract(subtract(changed, old), subtract(newest, old)),
];

/**
 * Stores the changed list in place of the old one. `read` answers how it stands in the cloud, which also
 * tells whether it was stored when no answer came.
 */
export function storeMerged<Item extends NamedLook>(
  [old, changed]: readonly [old: readonly Item[], changed: readonly Item[]],
  read: (then: (newest: readonly Item[]) => void) => void,
  store: (items: Item[], ok: Ok<unknown>, err: Err) => void,
  stored: (items: Item[], answer?: unknown) => void,
  err: Err,
) {
  read((newest) => {
    const items = mergeChanges(newest, old, changed);
    const lost: Err = (failure) =>
      read((now) => {
        const isStored = now.length === items.length && !subtract(items, now).length;
        if (isStored) stored(items);
        else err(failure);
      });
    store(
      items,
      (answer) => stored(items, answer),
      (failure) => (hasResponse(failure) ? err : lost)(failure),
    );
  });
}

/** A stored list whose items can be taken out: what is left is shown, and stays open until the cloud has it. */
export function editableList<Item extends NamedLook>(
  stored: Signal<readonly Item[]>,
  save: (items: Item[], ok: Ok<unknown>, err: Err) => void,
) {
  const removed = signal<readonly Item[] | undefined>(undefined);
  const saving = exclusiveRequest();
  const items = computed(() => [...subtract(stored(), removed() ?? [])]);
  return {
    items,
    isEditing: computed(() => !!removed()),
    busy: saving.busy,
    remove: (item: Item) => removed.update((others) => others && [...others, item]),
    /** What was taken out is stored already; one can go on. */
    resetRemoved: () => removed.update((others) => others && []),
    /** Begins to edit, or saves. */
    toggleEditing() {
      if (!removed()) return removed.set([]);
      if (!removed()!.length) return removed.set(undefined);
      saving.send(
        (ok: Ok<unknown>, err) => save(items(), ok, err),
        () => removed.set(undefined),
      );
    },
  };
}
