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
 * The record that a page shows. When it is gone or the home changes, the page closes itself and tells the
 * user why, unless they have deleted it on this phone.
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

/** Closes the calling page as `shownRecord` does. */
export function leaveWhenRecordGone(
  page: PageName,
  kindOf: () => keyof HomeRecordTypes,
  idOf: () => string | undefined,
) {
  const records = inject(HomeRecords);
  const home = linkedSignal({ source: idOf, computation: () => untracked(records.home) });
  leaveWhenGone(page, () => {
    const kind = kindOf();
    const id = idOf();
    if (!id) return undefined;
    const hasHomeChanged = home() !== records.home();
    if (!hasHomeChanged && !records.isGone(kind, id)) return undefined;
    if (records.wasDeletedHere(kind, id)) return '';
    return hasHomeChanged ? 'Gone.home' : goneTexts[kind];
  });
}
