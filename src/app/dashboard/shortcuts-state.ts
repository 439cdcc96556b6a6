import { inject, Service, signal } from '@angular/core';
import { newestOnly, oneAtATime } from '../core/pages/attempts';
import { NavService } from '../core/pages/nav.service';
import { DataService } from '../core/rest/data.service';
import { isWhole } from '../core/rest/shape';
import { CacheStoreService } from '../core/storage/cache-store.service';
import { DashboardState } from './dashboard-state';
import { DashboardModals } from './dashboard.modals';
import { RemoteKeys } from './remote-keys';
import {
  RemoteShortcut,
  Scene,
  SceneShortcut,
  SharedShortcuts,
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
  private readonly newest = newestOnly();
  private readonly scenes = oneAtATime();

  /** Undefined until the cache or the cloud has answered. */
  readonly all: SharedShortcuts = this.state.ofHome<Shortcuts | undefined>(() => undefined);
  /** What was shown when the cloud was asked: when `all` differs, a picker has changed it since. */
  private asked: Shortcuts | undefined;
  readonly failed = this.state.ofHome(() => false);
  /** Ids of the shortcuts whose action is under way. */
  readonly busy = signal<ReadonlySet<string>>(new Set());

  enter() {
    const home = this.state.home();
    if (!this.all()) void this.recall(home);
    if (this.state.online()) this.getShortcuts();
  }

  getShortcuts() {
    const home = this.state.home();
    this.failed.set(false);
    this.asked = this.all();
    const take = this.newest((replies: unknown[]) => {
      // The answer may be older than that change.
      if (this.all() !== this.asked) return this.getShortcuts();
      this.show(sortShortcuts(replies as ShortcutReply[]));
      if (isWhole(replies)) this.keep();
    });
    const failed = () => home === this.state.home() && this.failed.set(true);
    this.ds.getUserShortcuts(home, take, failed, false);
  }

  /** Turns the switch on or off, whatever road leads to it. */
  trigger({ switch_appliance: { UDid, switch_no } }: SwitchShortcut, on: boolean) {
    const { feed, road } = this.state;
    const tile = feed.switchOf(UDid.wd_id, switch_no);
    if (tile) road.turn(tile, on);
    else road.explainUnreachable();
  }

  triggerScene = ({ _id, scene }: SceneShortcut) =>
    this.once(
      _id,
      () =>
        new Promise<void>((done) => {
          const end = () => done();
          this.ds.postTriggerScene(false, { sceneId: scene._id }, end, end);
        }),
    );

  triggerIr = (shortcut: RemoteShortcut) => this.once(shortcut._id, () => this.keys.send(shortcut));

  doAddSceneShortcuts() {
    const shortcuts = this.all;
    this.scenes.send<{ scenes: unknown[] }>(
      (ok, err) => this.ds.getAllScenes(this.state.home(), ok, err),
      ({ scenes }) =>
        void this.keepAfter(this.modals.openScenesList({ shortcuts, items: scenes as Scene[] })),
    );
  }

  doAddShortcuts = () => void this.keepAfter(this.modals.openSwitchesList({ shortcuts: this.all }));

  /** The page changes the list itself; the next entry reads what the cloud has made of it. */
  doAddRemoteShortcuts = () =>
    void this.navCtrl.push('RemotesListPage_X', {
      remote_shortcuts: this.all()?.remotes,
      shortcuts: true,
    });

  private async keepAfter(picker: Promise<void>) {
    await picker;
    this.keep();
  }

  /** A tap on a busy tile does nothing. */
  private async once(id: string, act: () => Promise<void>) {
    if (this.busy().has(id)) return;
    this.busy.update((busy) => new Set(busy).add(id));
    await act().finally(() =>
      this.busy.update((busy) => new Set([...busy].filter((other) => other !== id))),
    );
  }

  private show(all: Shortcuts) {
    this.all.set(all);
    // A key can be sent when its remote is on the phone.
    for (const { ir } of all.remotes)
      if (ir.ir_appliance.remote_codeset)
        this.keys
          .getRemoteCodeset(ir.ir_appliance.remote_codeset)
          .catch((error: unknown) => console.info('A remote is missing', error));
  }

  private keep() {
    this.ps
      .setCacheData('DASHBOARD', { home: this.state.home(), all: this.all() }, '_shortcuts')
      .catch((error: unknown) => console.error('The shortcuts were not cached', error));
  }

  private async recall(home: string) {
    const kept = await this.ps
      .getCacheData<{ home: string; all?: Shortcuts }>('DASHBOARD_shortcuts')
      .catch(() => undefined);
    if (!kept?.all || kept.home !== home || home !== this.state.home() || this.all()) return;
    this.asked = kept.all;
    this.show(kept.all);
  }
}
