import { effect, inject, linkedSignal, Signal, untracked } from '@angular/core';
import { Say } from '../dialogs/say.service';
import { leaving } from '../pages/leaving';
import { PageName } from '../pages/page-paths';
import { HomeMaps, HomeRecords } from './home-records';

const words: Record<keyof HomeMaps, string> = {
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
export function shownRecord<Kind extends keyof HomeMaps>(
  page: PageName,
  kind: Kind,
  idOf: () => string | undefined,
): Signal<HomeMaps[Kind] | undefined> {
  const records = inject(HomeRecords);
  const say = inject(Say);
  const leave = leaving(page);
  const record = linkedSignal<
    { id: string | undefined; found: HomeMaps[Kind] | undefined },
    HomeMaps[Kind] | undefined
  >({
    source: () => ({ id: idOf(), found: records.find(kind, idOf()) }),
    computation: ({ id, found }, before) =>
      found ?? (before?.source.id === id ? before?.value : undefined),
  });
  const home = linkedSignal({ source: idOf, computation: () => untracked(records.home) });
  effect(() => {
    const id = idOf();
    if (!id) return;
    const isElsewhere = home() !== records.home();
    if (!isElsewhere && !records.isGone(kind, id)) return;
    untracked(() => {
      if (!records.wasDeletedHere(kind, id)) say.toast(isElsewhere ? 'Gone.home' : words[kind]);
      leave();
    });
  });
  return record.asReadonly();
}
