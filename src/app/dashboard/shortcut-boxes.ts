import { inject, signal } from '@angular/core';
import type { CheckboxCustomEvent } from '@ionic/angular';
import { DataService } from '../core/data.service';
import { LocalService } from '../core/local.service';

type NewShortcut = Parameters<DataService['postCreateUserShortcuts']>[0];

interface Row<Shortcut> {
  /** Id of what the shortcut leads to. */
  id: string;
  body: (home: string) => NewShortcut;
  /** What stands in the list when the cloud has made the shortcut. */
  record: (made: { _id: string; home: string }) => Shortcut;
}

/**
 * The tick boxes of a picker, which add and remove shortcuts in the list that it shares with the
 * dashboard. A box goes back when the cloud does not agree.
 */
export function shortcutBoxes<Shortcut extends { _id: string }>(
  list: () => Shortcut[],
  targetOf: (shortcut: Shortcut) => string,
) {
  const ds = inject(DataService);
  const home = inject(LocalService).getCurrentHome() ?? '';
  /** Ids whose request is under way. */
  const busy = signal<ReadonlySet<string>>(new Set());
  const find = (id: string) => list().find((shortcut) => targetOf(shortcut) === id);

  return {
    busy: busy.asReadonly(),
    isShortcut: (id: string) => !!find(id),
    change({ detail, target }: CheckboxCustomEvent, { id, body, record }: Row<Shortcut>) {
      const found = find(id);
      if (!!found === detail.checked || busy().has(id)) return;
      busy.update((ids) => new Set(ids).add(id));
      const end = () => busy.update((ids) => new Set([...ids].filter((other) => other !== id)));
      const refused = () => {
        target.checked = !detail.checked;
        end();
      };
      if (!found) {
        const made = ({ _id }: { _id: string }) => {
          list().push(record({ _id, home }));
          end();
        };
        return ds.postCreateUserShortcuts(body(home), made, refused);
      }
      const removed = () => {
        const at = list().findIndex(({ _id }) => _id === found._id);
        if (at >= 0) list().splice(at, 1);
        end();
      };
      ds.postDeleteUserShortcuts({ id: found._id }, removed, refused);
    },
  };
}
