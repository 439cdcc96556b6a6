import { computed, inject, signal } from '@angular/core';
import type { CheckboxCustomEvent } from '@ionic/angular';
import { toggleInSet } from '../core/utils/values';
import { CloudData } from '../core/pages/cloud-data';
import { DataService } from '../core/rest/data.service';
import { LocalService } from '../core/storage/local.service';
import { Shortcuts } from './shortcuts';

type NewShortcut = Parameters<DataService['postCreateUserShortcuts']>[0];

interface ShortcutOption<Shortcut> {
  /** Id of the shortcut's target. */
  targetId: string;
  toRequestBody: (home: string) => NewShortcut;
  /** Creates the list entry for the new shortcut. */
  toShortcut: (created: { _id: string; home: string }) => Shortcut;
}

/**
 * Checkboxes that add and remove the dashboard's shortcuts of one kind. A checkbox reverts when its
 * request fails.
 */
export function shortcutCheckboxes<Kind extends keyof Shortcuts>(
  shortcuts: () => CloudData<Shortcuts>,
  kind: Kind,
  getTargetId: (shortcut: Shortcuts[Kind][number]) => string,
) {
  type Shortcut = Shortcuts[Kind][number];
  const ds = inject(DataService);
  const homeId = inject(LocalService).getCurrentHome() ?? '';
  /** Target ids with a running request. */
  const busy = signal<ReadonlySet<string>>(new Set());
  const list = (): Shortcut[] => shortcuts().value()?.[kind] ?? [];
  const shortcutsByTarget = computed(
    () => new Map(list().map((shortcut) => [getTargetId(shortcut), shortcut])),
  );
  /** The new shortcut may already be listed if the list was reloaded meanwhile. */
  const replaceShortcut = (oldId: string, ...added: Shortcut[]) => {
    const next = [...list().filter(({ _id }) => _id !== oldId), ...added];
    shortcuts().value.update((all) => all && { ...all, [kind]: next });
    // A response that is already on its way lacks the change.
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
