import { inject, linkedSignal, Signal, untracked } from '@angular/core';
import { leaveWhenGone } from '../pages/leave-when-gone';
import { PageName } from '../pages/page-paths';
import { HomeRecordTypes, HomeRecords } from './home-records';

const goneTexts: Record<keyof HomeRecordTypes, string> = {
  rooms: 'Gone.room',
  devices: 'Gone.device',
  switches: 'Gone.device',
  remotes: 'Gone.remote',
  scenes: 'Gone.scene',
};

/**
 * The record with this id as the home holds it now; the one shown last while nobody knows. When it is
 * gone, or another home is in use, the page leaves by itself and says why in one line. Whoever deletes
 * it here calls the store's `change`, and the page leaves without that word.
 */
export function shownRecord<Kind extends keyof HomeRecordTypes>(
  page: PageName,
  kind: Kind,
  idOf: () => string | undefined,
): Signal<HomeRecordTypes[Kind] | undefined> {
  const records = inject(HomeRecords);
  const record = linkedSignal<
    { id: string | undefined; found: HomeRecordTypes[Kind] | undefined },
    HomeRecordTypes[Kind] | undefined
  >({
    source: () => ({ id: idOf(), found: records.find(kind, idOf()) }),
    computation: ({ id, found }, before) =>
      found ?? (before?.source.id === id ? before?.value : undefined),
  });
  leaveWhenRecordGone(page, () => kind, idOf);
  return record.asReadonly();
}

/** The calling page leaves as one does that shows this record. */
export function leaveWhenRecordGone(
  page: PageName,
  kindOf: () => keyof HomeRecordTypes,
  idOf: () => string | undefined,
) {
  const records = inject(HomeRecords);
  const home = linkedSignal({ source: idOf, computation: () => untracked(records.home) });
  leaveWhenGone(page, () => {
    const [kind, id] = [kindOf(), idOf()];
    if (!id) return undefined;
    const isElsewhere = home() !== records.home();
    if (!isElsewhere && !records.isGone(kind, id)) return undefined;
    if (records.wasDeletedHere(kind, id)) return '';
    return isElsewhere ? 'Gone.home' : goneTexts[kind];
  });
}
