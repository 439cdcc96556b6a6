import { inject, WritableSignal } from '@angular/core';
import { onNotFound } from '../../core/model/http-error';
import { IrAppliance, KeyGroup, RemoteShortcut } from '../../core/model/infrared';
import { DataService } from '../../core/rest/data.service';
import { LocalService } from '../../core/storage/local.service';

/** What the tick boxes beside an appliance's keys stand for. */
export interface KeySelection {
  /** What the way out of the keys says. */
  closeLabel: string;
  isSelected(key: string): boolean;
  /** Resolves when `isTicked` tells the truth again. `all` are the appliance's keys in their order. */
  setSelected(key: string, isSelected: boolean, allKeys: string[]): Promise<void>;
}

/** Composes an appliance's part of a custom remote; nothing leaves the phone. */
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

/** Adds keys to the dashboard's shortcuts and takes them away, each at once in the cloud. */
export function shortcutSelectionFactory() {
  const ds = inject(DataService);
  const home = inject(LocalService).getCurrentHome() ?? '';

  return (appliance: IrAppliance, shortcuts: WritableSignal<RemoteShortcut[]>): KeySelection => {
    const { _id: id } = appliance;
    const findShortcut = (key: string) =>
      shortcuts().find(({ ir }) => ir.meta.name === key && ir.ir_appliance._id === id);
    /** The dashboard shows this list too. */
    const editShortcuts = (change: (list: RemoteShortcut[]) => unknown) =>
      shortcuts.update((list) => {
        change(list);
        return list;
      });

    const addShortcut = (name: string, done: () => void) => {
      const meta = { name, checked: true };
      const onAdded = ({ _id }: { _id: string }) => {
        const ir = { ir_appliance: appliance, meta };
        editShortcuts((list) => list.push({ _id, home, type: 'remote', ir }));
        done();
      };
      ds.postCreateUserShortcuts(
        { type: 'remote', home, ir: { ir_appliance: id, meta } },
        onAdded,
        done,
      );
    };
    const removeShortcut = (shortcut: RemoteShortcut, done: () => void) => {
      const onRemoved = () => editShortcuts((list) => list.splice(list.indexOf(shortcut), 1));
      const onGone = onNotFound(onRemoved);
      ds.postDeleteUserShortcuts(
        { id: shortcut._id },
        () => {
          onRemoved();
          done();
        },
        (failure) => {
          onGone(failure);
          done();
        },
      );
    };

    return {
      closeLabel: 'SelectKeysPage.done',
      isSelected: (key) => !!findShortcut(key),
      setSelected: (key, selected) =>
        new Promise((done) => {
          const shortcut = findShortcut(key);
          if (!!shortcut === selected) done();
          else if (shortcut) removeShortcut(shortcut, done);
          else addShortcut(key, done);
        }),
    };
  };
}
