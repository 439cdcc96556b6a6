import { inject, Service, signal } from '@angular/core';
import { toggled } from '../core/help/values';
import { RemoteShortcut } from '../core/model/infrared';
import { oneRequest } from '../core/pages/attempts';
import { NavService } from '../core/pages/nav.service';
import { reading } from '../core/pages/reading';
import { DataService } from '../core/rest/data.service';
import { CacheStoreService } from '../core/storage/cache-store.service';
import { succeeds } from '../core/requests';
import { DashboardState } from './dashboard-state';
import { DashboardModals } from './dashboard.modals';
import { RemoteKeys } from './remote-keys';
import {
  Scene,
  SceneShortcut,
  Shortcuts,
  ShortcutReply,
  sortShortcuts,
  SwitchShortcut,
} from './user-shortcut';

/** The home's shortcuts: what a tap does, and the pickers that add and remove them. */
@Service({ autoProvided: false })
export class ShortcutsState {
  private readonly state = inject(DashboardState);
  private readonly keys = inject(RemoteKeys);
  private readonly ds = inject(DataService);
  private readonly modals = inject(DashboardModals);
  private readonly navCtrl = inject(NavService);
  private readonly ps = inject(CacheStoreService);
  private readonly scenes = oneRequest();

  /** The pickers change it themselves. */
  readonly all = this.state.ofHome(
    reading<Shortcuts>(
      (ok, err) =>
        this.ds.getUserShortcuts(
          this.state.home(),
          (replies) => ok(sortShortcuts(replies as ShortcutReply[])),
          err,
          false,
        ),
      (all) => {
        this.keep(all);
        this.loadCodes(all);
      },
    ),
  );
  /** Ids of the shortcuts whose action is under way. */
  readonly busy = signal<ReadonlySet<string>>(new Set());

  enter() {
    if (!this.all.value()) void this.recall(this.state.home());
    // The page of remote shortcuts may have changed them.
    this.all.changed();
    if (this.state.online()) this.all.load();
  }

  /** Turns the switch on or off, whatever road leads to it. */
  trigger({ switch_appliance: { UDid, switch_no } }: SwitchShortcut, on: boolean) {
    const { feed, road } = this.state;
    const tile = feed.switchOf(UDid.wd_id, switch_no);
    if (tile) road.turn(tile, on);
    else road.explainUnreachable();
  }

  triggerScene = ({ _id, scene }: SceneShortcut) =>
    this.once(_id, () =>
      succeeds((ok, err) => this.ds.postTriggerScene(false, { sceneId: scene._id }, ok, err)),
    );

  triggerIr = (shortcut: RemoteShortcut) => this.once(shortcut._id, () => this.keys.send(shortcut));

  doAddSceneShortcuts() {
    const shortcuts = this.all;
    this.scenes.send<{ scenes: unknown[] }>(
      (ok, err) => this.ds.getAllScenes(this.state.home(), ok, err),
      ({ scenes }) => void this.modals.openScenesList({ shortcuts, items: scenes as Scene[] }),
    );
  }

  doAddShortcuts = () => void this.modals.openSwitchesList({ shortcuts: this.all });

  /** The page changes the list itself. */
  doAddRemoteShortcuts = () =>
    void this.navCtrl.push('RemotesListPage_X', {
      remote_shortcuts: this.all.value()?.remotes ?? [],
      shortcuts: true,
    });

  /** A tap on a busy tile does nothing. */
  private async once(id: string, act: () => Promise<unknown>) {
    if (this.busy().has(id)) return;
    this.busy.update((busy) => toggled(busy, id, true));
    await act().finally(() => this.busy.update((busy) => toggled(busy, id, false)));
  }

  /** The first tap on a key need not wait for them then. */
  private loadCodes({ remotes }: Shortcuts) {
    for (const { ir } of remotes)
      if (ir.ir_appliance.remote_codeset)
        this.keys
          .getRemoteCodeset(ir.ir_appliance.remote_codeset)
          .catch((error: unknown) => console.info('A remote is missing', error));
  }

  private keep(all: Shortcuts) {
    this.ps
      .setCacheData('DASHBOARD', { home: this.state.home(), all }, '_shortcuts')
      .catch((error: unknown) => console.error('The shortcuts were not cached', error));
  }

  private async recall(home: string) {
    const kept = await this.ps
      .getCacheData<{ home: string; all?: Shortcuts }>('DASHBOARD_shortcuts')
      .catch(() => undefined);
    if (!kept?.all || kept.home !== home || home !== this.state.home() || this.all.value()) return;
    this.loadCodes(kept.all);
    this.all.value.set(kept.all);
  }
}
