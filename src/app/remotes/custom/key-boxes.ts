import { inject, WritableSignal } from '@angular/core';
import { ifGone } from '../../core/model/http-error';
import { IrAppliance, KeyGroup, RemoteShortcut } from '../../core/model/infrared';
import { DataService } from '../../core/rest/data.service';
import { LocalService } from '../../core/storage/local.service';

/** What the tick boxes beside an appliance's keys stand for. */
export interface KeyBoxes {
  /** What the way out of the keys says. */
  way: string;
  isTicked(key: string): boolean;
  /** Resolves when `isTicked` tells the truth again. `all` are the appliance's keys in their order. */
  change(key: string, ticked: boolean, all: string[]): Promise<void>;
}

/** Composes an appliance's part of a custom remote; nothing leaves the phone. */
export function groupBoxes(groups: WritableSignal<KeyGroup[]>, irapp: string): KeyBoxes {
  const isTicked = (key: string) =>
    groups().some((group) => group.irapp === irapp && group.keys.some(({ name }) => name === key));
  return {
    way: 'common.close',
    isTicked,
    change(key, ticked, all) {
      const keys = all
        .filter((name) => (name === key ? ticked : isTicked(name)))
        .map((name) => ({ name }));
      groups.update((known) =>
        known.some((group) => group.irapp === irapp)
          ? known.map((group) => (group.irapp === irapp ? { ...group, keys } : group))
          : [...known, { irapp, keys }],
      );
      return Promise.resolve();
    },
  };
}

/** Adds keys to the dashboard's shortcuts and takes them away, each at once in the cloud. */
export function shortcutKeyBoxes() {
  const ds = inject(DataService);
  const home = inject(LocalService).getCurrentHome() ?? '';

  return (appliance: IrAppliance, shortcuts: WritableSignal<RemoteShortcut[]>): KeyBoxes => {
    const { _id: id } = appliance;
    const find = (key: string) =>
      shortcuts().find(({ ir }) => ir.meta.name === key && ir.ir_appliance._id === id);
    /** The dashboard shows this list too. */
    const edit = (change: (list: RemoteShortcut[]) => unknown) =>
      shortcuts.update((list) => {
        change(list);
        return list;
      });

    const add = (name: string, done: () => void) => {
      const meta = { name, checked: true };
      const added = ({ _id }: { _id: string }) => {
        const ir = { ir_appliance: appliance, meta };
        edit((list) => list.push({ _id, home, type: 'remote', ir }));
        done();
      };
      ds.postCreateUserShortcuts(
        { type: 'remote', home, ir: { ir_appliance: id, meta } },
        added,
        done,
      );
    };
    const remove = (shortcut: RemoteShortcut, done: () => void) => {
      const removed = () => edit((list) => list.splice(list.indexOf(shortcut), 1));
      const gone = ifGone(removed);
      ds.postDeleteUserShortcuts(
        { id: shortcut._id },
        () => {
          removed();
          done();
        },
        (failure) => {
          gone(failure);
          done();
        },
      );
    };

    return {
      way: 'SelectKeysPage.done',
      isTicked: (key) => !!find(key),
      change: (key, ticked) =>
        new Promise((done) => {
          const found = find(key);
          if (!!found === ticked) done();
          else if (found) remove(found, done);
          else add(key, done);
        }),
    };
  };
}
