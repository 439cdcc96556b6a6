import { computed, inject, signal } from '@angular/core';
import type { CheckboxCustomEvent } from '@ionic/angular';
import { toggleInSet } from '../core/utils/values';
import { CloudData } from '../core/pages/cloud-data';
import { DataService } from '../core/rest/data.service';
import { LocalService } from '../core/storage/local.service';
import { Shortcuts } from './shortcuts';

type NewShortcut = Parameters<DataService['postCreateUserShortcuts']>[0];

interface ShortcutOption<Shortcut> {
  /** Id of what the shortcut leads to. */
  targetId: string;
  toRequestBody: (home: string) => NewShortcut;
  /** What stands in the list when the cloud has made the shortcut. */
  toShortcut: (created: { _id: string; home: string }) => Shortcut;
}

/**
 * The tick boxes of a picker, which add and remove shortcuts of one kind among those that it shares
 * with the dashboard. A box goes back when the cloud does not agree.
 */
export function shortcutCheckboxes<Kind extends keyof Shortcuts>(
  shortcuts: () => CloudData<Shortcuts>,
  kind: Kind,
  getTargetId: (shortcut: Shortcuts[Kind][number]) => string,
) {
  type Shortcut = Shortcuts[Kind][number];
  const ds = inject(DataService);
  const homeId = inject(LocalService).getCurrentHome() ?? '';
  /** Ids whose request is under way. */
  const busy = signal<ReadonlySet<string>>(new Set());
  const list = (): Shortcut[] => shortcuts().value()?.[kind] ?? [];
  const shortcutsByTarget = computed(
    () => new Map(list().map((shortcut) => [getTargetId(shortcut), shortcut])),
  );
  /** A new record may be there already: the list was perhaps read again meanwhile. */
  const replaceShortcut = (oldId: string, ...added: Shortcut[]) => {
    const next = [...list().filter(({ _id }) => _id !== oldId), ...added];
    shortcuts().value.update((all) => all && { ...all, [kind]: next });
    // An answer that is under way does not know of it.
    shortcuts().load();
  };

  return {
    busy: busy.asReadonly(),
    isShortcut: (id: string) => shortcutsByTarget().has(id),
    change(
      { detail, target }: CheckboxCustomEvent,
      { targetId, toRequestBody, toShortcut }: ShortcutOption<Shortcut>,
    ) {
      const found = shortcutsByTarget().get(targetId);
      if (!!found === detail.checked || busy().has(targetId)) return;
      busy.update((ids) => toggleInSet(ids, targetId, true));
      const finish = () => {
        target.checked = shortcutsByTarget().has(targetId);
        busy.update((ids) => toggleInSet(ids, targetId, false));
      };
      if (!found) {
        const onCreated = ({ _id }: { _id: string }) => {
          replaceShortcut(_id, toShortcut({ _id, home: homeId }));
          finish();
        };
        return ds.postCreateUserShortcuts(toRequestBody(homeId), onCreated, finish);
      }
      const onDeleted = () => {
        replaceShortcut(found._id);
        finish();
      };
      ds.postDeleteUserShortcuts({ id: found._id }, onDeleted, finish);
    },
  };
}
