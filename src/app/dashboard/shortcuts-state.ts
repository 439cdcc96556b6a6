/*
 * Keeps the shortcuts of the current home in `all` and derives `shown` by merging in the latest
 * records. load() fills `all` from the cache first and from the cloud when online; fresh answers
 * are cached and their targets preloaded. Taps go out through the home's commands, the cloud or
 * the key sender, and the pickers for scenes and switches work directly on `all`.
 */
import { computed, inject, Service } from '@angular/core';
import { stripCachePrefix } from '../core/utils/record-ids';
import { onNotFound } from '../core/model/http-error';
import { RemoteShortcut } from '../core/model/infrared';
import { exclusiveActionPerId } from '../core/pages/exclusive-request';
import { NavService } from '../core/pages/nav.service';
import { cloudData } from '../core/pages/cloud-data';
import { DataService } from '../core/rest/data.service';
import { CacheStoreService } from '../core/storage/cache-store.service';
import { DashboardState } from './dashboard-state';
import { DashboardModals } from './dashboard.modals';
import { ShortcutKeySender } from './shortcut-key-sender';
import {
  devicesOfShortcuts,
  groupShortcuts,
  SceneShortcut,
  ShortcutReply,
  Shortcuts,
  SwitchShortcut,
} from './shortcuts';

/** The home's shortcuts, what a tap on them does, and the pickers that change them. */
@Service({ autoProvided: false })
export class ShortcutsState {
  private readonly state = inject(DashboardState);
  private readonly keySender = inject(ShortcutKeySender);
  private readonly ds = inject(DataService);
  private readonly modals = inject(DashboardModals);
  private readonly navCtrl = inject(NavService);
  private readonly ps = inject(CacheStoreService);

  /** The pickers change this data themselves. */
  readonly all = this.state.resetWithHome(
    cloudData<Shortcuts>(
      (ok, err) =>
        this.ds.background.getUserShortcuts(
          this.state.records.home(),
          (replies) => ok(groupShortcuts(replies as ShortcutReply[])),
          err,
          false,
        ),
      (all) => {
        this.saveToCache(all);
        this.preloadTargets(all);
      },
    ),
  );

  /** The shortcuts with their targets' current data, without deleted and hidden targets. */
  readonly shown = computed((): Shortcuts | undefined => {
    // Undefined means not loaded yet, which differs from a home whose three lists are empty.
    const all = this.all.value();
    if (!all) return undefined;
    const { records } = this.state;
    return {
      scenes: all.scenes,
      switches: all.switches.flatMap((shortcut) => {
        // Both lookups below need the id without its cache prefix.
        const id = stripCachePrefix(shortcut.switch_appliance._id);
        const record = records.find('switches', id);
        // Just an explicit false hides a switch. One whose record is not found, perhaps because
        // the records are still loading, stays with the data stored in its shortcut unless it is
        // known to be gone.
        if (record?.show_in_app === false || records.isGone('switches', id)) return [];
        const room = records.index().roomOf.get(record?.UDid ?? '');
        // Later spreads win: a shortcut stored as 'Lamp' whose record is now 'Desk lamp' shows
        // 'Desk lamp'. Without a name in the record or a room in the index, the stored value
        // remains.
        const switch_appliance = {
          ...shortcut.switch_appliance,
          ...(record?.name !== undefined && { name: record.name }),
          ...(room && { room_id: { _id: room.room_id, name: room.room_name ?? '' } }),
        };
        return { ...shortcut, switch_appliance };
      }),
      remotes: all.remotes.flatMap((shortcut) => {
        const id = shortcut.ir.ir_appliance._id;
        if (records.isGone('remotes', id)) return [];
        // A remote takes over the whole current record, unlike a switch, where just name and room
        // are replaced.
        const ir_appliance = records.find('remotes', id) ?? shortcut.ir.ir_appliance;
        return { ...shortcut, ir: { ...shortcut.ir, ir_appliance } };
      }),
    };
  });

  load() {
    // Not awaited, so the cloud request below starts at once and may answer before the cache does;
    // loadFromCache() allows for that.
    if (!this.all.value()) void this.loadFromCache(this.state.records.home());
    // The page of remote shortcuts may have changed them.
    this.all.markChanged();
    if (this.state.isOnline()) this.all.load();
  }

  /** Switches over the cloud or the LAN. */
  trigger({ switch_appliance: { UDid, switch_no } }: SwitchShortcut, on: boolean) {
    const { screenDevices, commands } = this.state;
    const liveSwitch = screenDevices.findSwitch(UDid.wd_id, switch_no);
    if (liveSwitch) commands.toggle(liveSwitch, on);
    else void commands.explainUnreachable();
  }

  /** Ignores further taps on a scene while it is being triggered. */
  readonly triggerScene = exclusiveActionPerId(
    (_id, { scene }: SceneShortcut) =>
      new Promise<void>((done) => {
        // A scene that no longer exists makes the list outdated, so a not-found answer reloads it.
        const onError = onNotFound(() => this.all.load());
        this.ds.postTriggerScene(
          false,
          { sceneId: scene._id },
          () => done(),
          (failure) => {
            // The promise has to settle on failure as well, or further taps on this scene would
            // stay ignored.
            done();
            onError(failure);
          },
        );
      }),
  );

  /**
   * Returns the promise of send(), so a shortcut stays blocked until its key was sent or the
   * failure was explained. Other shortcuts have their own ids and remain usable.
   */
  readonly triggerIr = exclusiveActionPerId((_id, shortcut: RemoteShortcut) =>
    this.keySender.send(shortcut),
  );

  doAddSceneShortcuts = () => void this.modals.openScenesList({ shortcuts: this.all });
  doAddShortcuts = () => void this.modals.openSwitchesList({ shortcuts: this.all });

  /** The page changes the list itself. */
  doAddRemoteShortcuts = () =>
    void this.navCtrl.push('RemotesListPage_X', {
      remote_shortcuts: this.all.value()?.remotes ?? [],
      shortcuts: true,
    });

  /** Loads in advance what the first tap needs. */
  private preloadTargets(all: Shortcuts) {
    this.state.showUntilLoaded(devicesOfShortcuts(all));
    // Remotes without a codeset id are skipped. A failure is just logged, because send() requests
    // the codeset again at the tap.
    for (const { ir } of all.remotes)
      if (ir.ir_appliance.remote_codeset)
        this.keySender
          .getRemoteCodeset(ir.ir_appliance.remote_codeset)
          .catch((error: unknown) => console.info('Could not preload a codeset', error));
  }

  private saveToCache(all: Shortcuts) {
    // The home id is stored along with the list so that loadFromCache() can recognise an entry of
    // another home. The name and suffix here must together match the key that is read there.
    this.ps
      .setCacheData('DASHBOARD', { home: this.state.records.home(), all }, '_shortcuts')
      .catch((error: unknown) => console.error('Could not cache the shortcuts', error));
  }

  private async loadFromCache(homeId: string) {
    // A failed read counts as an empty cache.
    const cached = await this.ps
      .getCacheData<{ home: string; all?: Shortcuts }>('DASHBOARD_shortcuts')
      .catch(() => undefined);
    // Checks the home twice because it can change during the read. If loading began for 'h1' and
    // the user is in 'h2' by now, an entry of 'h1' matches homeId but not the current home, and is
    // dropped.
    const isOtherHome = cached?.home !== homeId || homeId !== this.state.records.home();
    // The value is tested again after the wait, so that an older cached list does not replace an
    // answer from the cloud.
    if (!cached?.all || isOtherHome || this.all.value()) return;
    this.preloadTargets(cached.all);
    this.all.value.set(cached.all);
  }
}
