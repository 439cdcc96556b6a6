import { inject, WritableSignal } from '@angular/core';
import { Ok } from '../../core/model/http-error';
import { IrAppliance, KeyGroup, RemoteShortcut } from '../../core/model/infrared';
import { answerOf, failureOf } from '../../core/requests';
import { DataService } from '../../core/rest/data.service';
import { LocalService } from '../../core/storage/local.service';

/** The state behind the checkboxes of an appliance's keys. */
export interface KeySelection {
  /** Label of the button that closes the list of keys. */
  closeLabel: string;
  isSelected(key: string): boolean;
  /** Resolves when `isSelected` is up to date. `allKeys` are in the codeset's order. */
  setSelected(key: string, isSelected: boolean, allKeys: string[]): Promise<void>;
}

/** Selects keys for a custom remote; only local until the remote is saved. */
export function customRemoteSelection(
  groups: WritableSignal<KeyGroup[]>,
  irapp: string,
): KeySelection {
  const isSelected = (key: string) =>
    groups().some((group) => group.irapp === irapp && group.keys.some(({ name }) => name === key));
  return {
    closeLabel: 'common.close',
    isSelected,
    setSelected(key, selected, allKeys) {
      const keys = allKeys
        .filter((name) => (name === key ? selected : isSelected(name)))
        .map((name) => ({ name }));
      groups.update((current) =>
        current.some((group) => group.irapp === irapp)
          ? current.map((group) => (group.irapp === irapp ? { ...group, keys } : group))
          : [...current, { irapp, keys }],
      );
      return Promise.resolve();
    },
  };
}

/** Selects keys as dashboard shortcuts; every change is saved at once. */
export function shortcutSelectionFactory() {
  const ds = inject(DataService);
  const home = inject(LocalService).getCurrentHome() ?? '';

  return (appliance: IrAppliance, shortcuts: WritableSignal<RemoteShortcut[]>): KeySelection => {
    const { _id: id } = appliance;
    const findShortcut = (key: string) =>
      shortcuts().find(({ ir }) => ir.meta.name === key && ir.ir_appliance._id === id);
    /** Changed in place: the dashboard shows the same array. */
    const editShortcuts = (change: (list: RemoteShortcut[]) => unknown) =>
      shortcuts.update((list) => {
        change(list);
        return list;
      });

    const findInCloud = async (name: string) => {
      const all = await answerOf<Partial<RemoteShortcut>[]>((ok, err) =>
        ds.background.getUserShortcuts(home, ok as Ok, err, false),
      );
      return all?.find(({ ir }) => ir?.meta.name === name && ir.ir_appliance._id === id);
    };

    const addShortcut = async (name: string) => {
      const meta = { name, checked: true };
      const body = { type: 'remote', home, ir: { ir_appliance: id, meta } } as const;
      const answer = await answerOf<{ _id: string }>((ok, err) =>
        ds.postCreateUserShortcuts(body, ok, err),
      );
      // Perhaps only the response was lost.
      const { _id } = answer ?? (await findInCloud(name)) ?? {};
      if (!_id) return;
      const ir = { ir_appliance: appliance, meta };
      editShortcuts((list) => list.push({ _id, home, type: 'remote', ir }));
    };
    const removeShortcut = async (shortcut: RemoteShortcut) => {
      const failure = await failureOf((ok, err) =>
        ds.postDeleteUserShortcuts({ id: shortcut._id }, ok, err),
      );
      // Not found: another phone has deleted it already.
      if (!failure || failure.status === 404)
        editShortcuts((list) => list.splice(list.indexOf(shortcut), 1));
    };

    return {
      closeLabel: 'SelectKeysPage.done',
      isSelected: (key) => !!findShortcut(key),
      async setSelected(key, isSelected) {
        const shortcut = findShortcut(key);
        if (isSelected && !shortcut) await addShortcut(key);
        if (!isSelected && shortcut) await removeShortcut(shortcut);
      },
    };
  };
}
