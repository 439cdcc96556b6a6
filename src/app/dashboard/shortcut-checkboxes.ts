import { computed, inject, signal } from '@angular/core';
import type { CheckboxCustomEvent } from '@ionic/angular';
import { toggled } from '../core/utils/values';
import { CloudData } from '../core/pages/cloud-data';
import { DataService } from '../core/rest/data.service';
import { LocalService } from '../core/storage/local.service';
import { Shortcuts } from './shortcuts';

type NewShortcut = Parameters<DataService['postCreateUserShortcuts']>[0];

interface Row<Shortcut> {
  /** Id of what the shortcut leads to. */
  id: string;
  body: (home: string) => NewShortcut;
  /** What stands in the list when the cloud has made the shortcut. */
  record: (made: { _id: string; home: string }) => Shortcut;
}

/**
 * The tick boxes of a picker, which add and remove shortcuts of one kind among those that it shares
 * with the dashboard. A box goes back when the cloud does not agree.
 */
export function shortcutBoxes<Kind extends keyof Shortcuts>(
  shortcuts: () => CloudData<Shortcuts>,
  kind: Kind,
  targetOf: (shortcut: Shortcuts[Kind][number]) => string,
) {
  type Shortcut = Shortcuts[Kind][number];
  const ds = inject(DataService);
  const home = inject(LocalService).getCurrentHome() ?? '';
  /** Ids whose request is under way. */
  const busy = signal<ReadonlySet<string>>(new Set());
  const list = (): Shortcut[] => shortcuts().value()?.[kind] ?? [];
  const byTarget = computed(() => new Map(list().map((one) => [targetOf(one), one])));
  /** A new record may be there already: the list was perhaps read again meanwhile. */
  const exchange = (gone: string, ...added: Shortcut[]) => {
    const next = [...list().filter(({ _id }) => _id !== gone), ...added];
    shortcuts().value.update((all) => all && { ...all, [kind]: next });
    // An answer that is under way does not know of it.
    shortcuts().load();
  };

  return {
    busy: busy.asReadonly(),
    isShortcut: (id: string) => byTarget().has(id),
    change({ detail, target }: CheckboxCustomEvent, { id, body, record }: Row<Shortcut>) {
      const found = byTarget().get(id);
      if (!!found === detail.checked || busy().has(id)) return;
      busy.update((ids) => toggled(ids, id, true));
      const end = () => {
        target.checked = byTarget().has(id);
        busy.update((ids) => toggled(ids, id, false));
      };
      if (!found) {
        const made = ({ _id }: { _id: string }) => {
          exchange(_id, record({ _id, home }));
          end();
        };
        return ds.postCreateUserShortcuts(body(home), made, end);
      }
      const removed = () => {
        exchange(found._id);
        end();
      };
      ds.postDeleteUserShortcuts({ id: found._id }, removed, end);
    },
  };
}
