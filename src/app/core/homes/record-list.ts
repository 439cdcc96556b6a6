import { inject, linkedSignal, Signal, signal, untracked } from '@angular/core';
import { Err, Ok } from '../model/http-error';
import { lastDefined } from '../pages/last-defined';
import { leaveWhenGone } from '../pages/leave-when-gone';
import { PageName } from '../pages/page-paths';
import { Request } from '../requests';
import { CloudData, cloudData } from '../pages/cloud-data';
import { isIntact } from '../rest/schema';
import { HomeRecords } from './home-records';
import { RecordEdit, recordSaver } from '../records/save-record';

/** A list that is not part of `HomeRecords`, such as schedules, with the same methods. */
export interface RecordList<Item> extends CloudData<Item[]> {
  find(id: string | undefined): Item | undefined;
  /** Whether a complete list no longer contains the record. */
  isGone(id: string): boolean;
  /** Deleted on this phone: the user need not be told. */
  wasDeletedHere(id: string): boolean;
  add(item: Item): void;
  /** Call when the cloud has accepted the changes; without `changes` the record was deleted. */
  change(id: string, changes?: Partial<Item>): void;
  /** Sends an edit of the newest record; `ok` gets the content that was sent. */
  save<Content>(id: string, edit: RecordEdit<Item, Content>): Request<Content>;
}

export function recordList<Item extends { _id: string }>(
  request: (ok: Ok<Item[]>, err: Err) => void,
): RecordList<Item> {
  const isComplete = signal(false);
  const saveRecord = recordSaver();
  const deletedHere = new Set<string>();
  const list = cloudData(request, (answer) => isComplete.set(isIntact(answer)));
  const find = (id: string | undefined) => list.value()?.find(({ _id }) => _id === id);
  const edit = (change: (items: Item[]) => Item[]) => {
    list.value.update((items) => items && change(items));
    list.markChanged();
  };
  return {
    ...list,
    find,
    isGone: (id) => isComplete() && !!list.value() && !find(id),
    wasDeletedHere: (id) => deletedHere.has(id),
    add: (item) => edit((items) => [...items, item]),
    save: (id, changes) => saveRecord(id, list, () => find(id), changes),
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
 * The record that a page shows. When it is gone or the home changes, the page closes itself, or calls
 * `navigate`, and tells the user why.
 */
export function shownListRecord<Item extends { _id: string }>(
  page: PageName,
  listOf: () => RecordList<Item> | undefined,
  idOf: () => string | undefined,
  goneText: string,
  navigate?: () => unknown,
): Signal<Item | undefined> {
  const records = inject(HomeRecords);
  const home = linkedSignal({ source: idOf, computation: () => untracked(records.home) });
  leaveWhenGone(
    page,
    () => {
      const list = listOf();
      const id = idOf();
      if (!list || !id) return undefined;
      if (home() !== records.home()) return 'Gone.home';
      if (!list.isGone(id)) return undefined;
      return list.wasDeletedHere(id) ? '' : goneText;
    },
    navigate,
  );
  return lastDefined(() => listOf()?.find(idOf()));
}
