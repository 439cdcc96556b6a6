import { computed, Signal, signal } from '@angular/core';
import { RecordEdit } from '../core/records/save-record';
import { Err, Ok } from '../core/model/http-error';
import { exclusiveRequest } from '../core/pages/exclusive-request';

/** A mood or pattern; items with the same name and content are equal. */
interface NamedLook {
  name?: string;
  color?: string;
  pattern?: unknown;
}

const keyOf = ({ name, color, pattern }: NamedLook) => JSON.stringify([name, color, pattern]);

/** Removes one equal item for each of `others`. */
const subtract = <Item extends NamedLook>(items: readonly Item[], others: readonly Item[]) =>
  others.reduce<readonly Item[]>((left, other) => {
    const index = left.findIndex((item) => keyOf(item) === keyOf(other));
    return index < 0 ? left : left.toSpliced(index, 1);
  }, items);

/**
 * Applies the changes between `old` and `changed` to the newest list: keeps what other phones
 * added, and adds nothing twice after a lost response.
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
 * An edit of a record's list: applies the changes between `old` and `changed` to the newest list, which
 * `itemsOf` returns.
 */
export function listEdit<Item extends NamedLook, Parent>(
  old: readonly Item[],
  changed: readonly Item[],
  itemsOf: (parent: Parent) => readonly Item[] | undefined,
  send: RecordEdit<Parent, Item[]>['send'],
): RecordEdit<Parent, Item[]> {
  return {
    build: (newest) => mergeChanges(itemsOf(newest) ?? old, old, changed),
    send,
    isSaved(newest, items) {
      const current = itemsOf(newest) ?? old;
      return current.length === items.length && !subtract(items, current).length;
    },
  };
}

/**
 * A stored list with an edit mode for removing items; the mode ends when the cloud has accepted
 * them.
 */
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
    /** The removals were stored separately; editing continues. */
    resetRemoved: () => removed.update((others) => others && []),
    /** Starts editing, or saves the removals. */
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
