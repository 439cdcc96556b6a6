import { inject } from '@angular/core';
import { remoteId } from '../../core/help/own-id';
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
export function groupBoxes(group: KeyGroup): KeyBoxes {
  const isTicked = (key: string) => group.keys.some(({ name }) => name === key);
  return {
    way: 'common.close',
    isTicked,
    change(key, ticked, all) {
      group.keys = all
        .filter((name) => (name === key ? ticked : isTicked(name)))
        .map((name) => ({ name }));
      return Promise.resolve();
    },
  };
}

/** Adds keys to the dashboard's shortcuts and takes them away, each at once in the cloud. */
export function shortcutKeyBoxes() {
  const ds = inject(DataService);
  const home = inject(LocalService).getCurrentHome() ?? '';

  return (appliance: IrAppliance, shortcuts: RemoteShortcut[]): KeyBoxes => {
    const id = remoteId(appliance);
    const find = (key: string) =>
      shortcuts.find(({ ir }) => ir.meta.name === key && remoteId(ir.ir_appliance) === id);

    const add = (name: string, done: () => void) => {
      const meta = { name, checked: true };
      const added = ({ _id }: { _id: string }) => {
        shortcuts.push({ _id, home, type: 'remote', ir: { ir_appliance: appliance, meta } });
        done();
      };
      ds.postCreateUserShortcuts(
        { type: 'remote', home, ir: { ir_appliance: id, meta } },
        added,
        done,
      );
    };
    const remove = (shortcut: RemoteShortcut, done: () => void) => {
      const removed = () => {
        shortcuts.splice(shortcuts.indexOf(shortcut), 1);
        done();
      };
      ds.postDeleteUserShortcuts({ id: shortcut._id }, removed, done);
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
