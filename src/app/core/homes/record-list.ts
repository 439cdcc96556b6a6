import { inject, linkedSignal, Signal, signal, untracked } from '@angular/core';
import { Err, Ok } from '../model/http-error';
import { leaveWhenGone } from '../pages/leave-when-gone';
import { PageName } from '../pages/page-paths';
import { CloudData, cloudData } from '../pages/cloud-data';
import { isIntact } from '../rest/schema';
import { HomeRecords } from './home-records';

/** What the cloud lists beside the home's own records, such as schedules; used like `HomeRecords`. */
export interface RecordList<Item> extends CloudData<Item[]> {
  find(id: string | undefined): Item | undefined;
  /** Whether the cloud has said that the record is no more. */
  isGone(id: string): boolean;
  /** Its user knows why it is gone. */
  wasDeletedHere(id: string): boolean;
  add(item: Item): void;
  /** The cloud has agreed to these changes of a record; without changes it was deleted. */
  change(id: string, changes?: Partial<Item>): void;
}

export function recordList<Item extends { _id: string }>(
  request: (ok: Ok<Item[]>, err: Err) => void,
): RecordList<Item> {
  const whole = signal(false);
  const deletedHere = new Set<string>();
  const list = cloudData(request, (answer) => whole.set(isIntact(answer)));
  const find = (id: string | undefined) => list.value()?.find(({ _id }) => _id === id);
  const edit = (change: (items: Item[]) => Item[]) => {
    list.value.update((items) => items && change(items));
    list.markChanged();
  };
  return {
    ...list,
    find,
    isGone: (id) => whole() && !!list.value() && !find(id),
    wasDeletedHere: (id) => deletedHere.has(id),
    add: (item) => edit((items) => [...items, item]),
    change(id, changes) {
      if (!changes) deletedHere.add(id);
      edit((items) =>
        items.flatMap((item) =>
          item._id !== id ? [item] : changes ? [{ ...item, ...changes }] : [],
        ),
      );
    },
  };
}

/**
 * The record of such a list that a page shows; the one shown last while nobody knows. When it is gone,
 * or another home is in use, the page leaves, back or where `go` leads, and says why in one line.
 */
export function shownListRecord<Item extends { _id: string }>(
  page: PageName,
  listOf: () => RecordList<Item> | undefined,
  idOf: () => string | undefined,
  goneText: string,
  go?: () => unknown,
): Signal<Item | undefined> {
  const records = inject(HomeRecords);
  const home = linkedSignal({ source: idOf, computation: () => untracked(records.home) });
  leaveWhenGone(
    page,
    () => {
      const [list, id] = [listOf(), idOf()];
      if (!list || !id) return undefined;
      if (home() !== records.home()) return 'Gone.home';
      if (!list.isGone(id)) return undefined;
      return list.wasDeletedHere(id) ? '' : goneText;
    },
    go,
  );
  return linkedSignal<Item | undefined, Item | undefined>({
    source: () => listOf()?.find(idOf()),
    computation: (found, before) => found ?? before?.value,
  }).asReadonly();
}
