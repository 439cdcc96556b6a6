import { inject, Service, signal } from '@angular/core';
import { newestOnly, oneAtATime } from '../core/attempts';
import { CacheStoreService } from '../core/cache-store.service';
import { DataService } from '../core/data.service';
import { NavService } from '../core/nav.service';
import { DashboardState } from './dashboard-state';
import { DashboardModals } from './dashboard.modals';
import { RemoteKeys } from './remote-keys';
import {
  RemoteShortcut,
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
  private readonly newest = newestOnly();
  private readonly scenes = oneAtATime();

  /** Pickers change the lists themselves. Undefined until the cache or the cloud has answered. */
  readonly all = this.state.ofHome<Shortcuts | undefined>(() => undefined);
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
    const take = this.newest((replies: unknown[]) => {
      this.all.set(sortShortcuts(replies as ShortcutReply[]));
      this.keep();
      for (const { ir } of this.all()!.remotes) this.prepare(ir.ir_appliance.remote_codeset);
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
    const shown = (scenes: unknown[]) =>
      this.pick((scene_shortcuts) =>
        this.modals.openScenesList({
          scene_shortcuts: scene_shortcuts.scenes,
          items: scenes as Scene[],
        }),
      );
    this.scenes.send<{ scenes: unknown[] }>(
      (ok, err) => this.ds.getAllScenes(this.state.home(), ok, err),
      ({ scenes }) => void shown(scenes),
    );
  }

  doAddShortcuts = () =>
    void this.pick(({ switches }) => this.modals.openSwitchesList({ switch_shortcuts: switches }));

  doAddRemoteShortcuts = () =>
    void this.pick(async ({ remotes }) => {
      await this.navCtrl.push('RemotesListPage_X', { remote_shortcuts: remotes, shortcuts: true });
    });

  private async pick(open: (shortcuts: Shortcuts) => Promise<void>) {
    const shortcuts = this.all();
    if (!shortcuts) return;
    await open(shortcuts);
    this.all.update((all) => all);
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

  /** A key can be sent when its remote is on the phone. */
  private prepare(codeset?: string | null) {
    if (codeset)
      this.keys
        .getRemoteCodeset(codeset)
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
    if (kept?.home !== home || home !== this.state.home() || this.all()) return;
    this.all.set(kept.all);
  }
}
