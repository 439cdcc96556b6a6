import { computed, effect, inject, Service, Signal, signal, untracked } from '@angular/core';
import { EventsService } from '../events.service';
import { stripCachePrefix } from '../utils/record-ids';
import { RoomsDeviceList, SwitchAppliance, UserDevice } from '../model/device';
import { Err, Ok } from '../model/http-error';
import { IrAppliance, IrAppliances } from '../model/infrared';
import { SceneRecord } from '../model/scene';
import { CloudData, cloudData } from '../pages/cloud-data';
import { onPageEnter } from '../pages/on-page-enter';
import { onRefreshDue } from '../pages/refresh';
import { onAppEventWhileShown } from '../pages/on-app-event';
import { DataService } from '../rest/data.service';
import { SessionService } from '../rest/session.service';
import { isIntact, derivedFrom } from '../rest/schema';
import { LocalService } from '../storage/local.service';
import { buildHomeIndex, HomeIndex, roomEntries, RoomEntry } from './home-index';
import { HomeListName, HomeCache } from './home-cache';
import { sceneRecordId } from './scene-record-id';

/** The kinds of things that can be looked up by their ids, each with the type of its record. */
export interface HomeRecordTypes {
  rooms: RoomEntry;
  devices: UserDevice;
  switches: SwitchAppliance;
  remotes: IrAppliance;
  /** Scenes and routines. */
  scenes: SceneRecord;
}

/** The list in which each of them stands. */
const listNameOf = {
  rooms: 'devices',
  devices: 'devices',
  switches: 'devices',
  remotes: 'remotes',
  scenes: 'scenes',
} as const satisfies Record<keyof HomeRecordTypes, HomeListName>;

/** A first screen that takes longer reads for itself. */
const youngMs = 10_000;
const requestedRelations = 'room,swappliance,wubodevice,deviceType';

/**
 * What the home in use holds, for every screen that shows or commands it: at once what the phone
 * knows, then the cloud's answer. Records are never changed in place: pages keep an id, look its
 * record up, and tell of changes by `change`. Entering another home forgets all of it.
 */
@Service()
export class HomeRecords {
  private readonly ds = inject(DataService).background;
  private readonly cache = inject(HomeCache);
  private readonly local = inject(LocalService);
  private readonly session = inject(SessionService);

  /** Id of the home in use; empty when there is none. */
  readonly home = signal(this.local.getCurrentHome() ?? '');
  private sessionCount = this.session.endedCount();

  readonly devices = this.createList<RoomsDeviceList>('devices', (home, ok, err) => {
    // A home without rooms, or where all stands in rooms, may lack that part.
    const take = (list: Partial<RoomsDeviceList>) =>
      ok(derivedFrom(list, { rooms: list.rooms ?? [], other_devices: list.other_devices ?? [] }));
    this.ds.getSboards(home, take, err, false, requestedRelations);
  });
  readonly remotes = this.createList<IrAppliances>('remotes', (home, ok, err) =>
    this.ds.getIrAppliances(home, ok, err),
  );
  /** The scenes, then the routines, each in the cloud's order. */
  readonly scenes = this.createList<SceneRecord[]>('scenes', (home, ok, err) =>
    this.ds.getAllScenes(
      home,
      (all) => ok(derivedFrom(all, [...all.scenes, ...all.scheduleScens])),
      err,
    ),
  );
  /**
   * The cloud's last answer for each list: when it was asked for, by `performance.now()`, and whether
   * nothing of it was missing. Only then is gone what it lacks.
   */
  private readonly lastAnswers = signal<
    Partial<Record<HomeListName, { askedMs: number; whole: boolean }>>
  >({});

  /** How new each list is, as a time by `performance.now()`; 0 for one that came from the cache. */
  readonly asOfMs: Record<HomeListName, number> = { devices: 0, remotes: 0, scenes: 0 };

  /** When lists were asked for on behalf of a screen that is still to come. */
  private readonly prefetchedMs = new Map<HomeListName, number>();
  private readonly deletedHere = new Set<string>();

  /** Everything that is known of the home, by its own id. */
  readonly index: Signal<HomeIndex> = computed(() =>
    buildHomeIndex(
      roomEntries(this.devices.value() ?? { rooms: [], other_devices: [] }),
      this.remotes.value()?.appliances,
      this.scenes.value(),
    ),
  );

  constructor() {
    const events = inject(EventsService);
    // Who shows one of the lists has them read anew himself.
    events.subscribe('__entered_home', () => this.resetIfHomeChanged());
    events.subscribe('signed-in', () => this.resetIfHomeChanged());
    events.subscribe('REFRESH_DEVICES', () => this.invalidate('devices'));
    effect(() => {
      this.session.endedCount();
      untracked(() => this.resetIfHomeChanged());
    });
  }

  /** Begins to read lists before their screen is there: its first `renew` takes over these answers. */
  prefetch(kinds: readonly HomeListName[]) {
    this.refresh(kinds);
    for (const kind of kinds) this.prefetchedMs.set(kind, performance.now());
  }

  /** Reads these lists anew, unless their answers were asked for within the last `maxAgeMs`. */
  refresh(kinds: readonly HomeListName[], maxAgeMs = 0) {
    this.resetIfHomeChanged();
    if (!this.home()) return;
    for (const kind of kinds) {
      const earlyMs = this.prefetchedMs.get(kind) ?? -Infinity;
      this.prefetchedMs.delete(kind);
      if (performance.now() - earlyMs < youngMs) continue;
      const { askedMs = -Infinity } = this.lastAnswers()[kind] ?? {};
      if (performance.now() - askedMs > maxAgeMs) this[kind].load();
    }
  }

  /** The devices as far as the phone knows them, also right after a start without the cloud. */
  async loadKnownDevices(): Promise<RoomsDeviceList | undefined> {
    this.resetIfHomeChanged();
    await this.loadCached('devices', this.home(), this.devices);
    return this.devices.value();
  }

  find<Kind extends keyof HomeRecordTypes>(
    kind: Kind,
    id: string | undefined,
  ): HomeRecordTypes[Kind] | undefined {
    return this.index()[kind].get(id ?? '') as HomeRecordTypes[Kind] | undefined;
  }

  /** Whether the cloud, asked no earlier than `sinceMs`, has said that the home no longer holds it. */
  isGone(kind: keyof HomeRecordTypes, id: string, sinceMs = 0): boolean {
    const { whole = false, askedMs = 0 } = this.lastAnswers()[listNameOf[kind]] ?? {};
    return whole && askedMs >= sinceMs && !this.find(kind, id);
  }

  /** Its user knows why it is gone. */
  wasDeletedHere = (kind: keyof HomeRecordTypes, id: string) =>
    this.deletedHere.has(`${kind} ${id}`);

  /** The cloud has agreed to these changes of a record; without changes it was deleted. */
  change<Kind extends keyof HomeRecordTypes>(
    kind: Kind,
    id: string,
    changes?: Partial<HomeRecordTypes[Kind]>,
  ) {
    const edit = <Item>(items: readonly Item[], idOf: (item: Item) => string): Item[] =>
      items.flatMap((item) =>
        idOf(item) !== id ? [item] : changes ? [{ ...item, ...changes }] : [],
      );
    if (!changes) this.deletedHere.add(`${kind} ${id}`);
    const { devices, remotes, scenes } = this;
    const inDevices = (change: (of: UserDevice[]) => UserDevice[]) =>
      devices.value.update(
        (list) =>
          list && {
            rooms: list.rooms.map((room) => ({ ...room, devices: change(room.devices) })),
            other_devices: change(list.other_devices),
          },
      );
    if (kind === 'devices') inDevices((all) => edit(all, ({ _id }) => _id));
    if (kind === 'switches')
      inDevices((all) =>
        all.map((device) => {
          const { switch_appliances = [] } = device;
          const isIts = switch_appliances.some(({ _id }) => stripCachePrefix(_id) === id);
          if (!isIts) return device;
          return {
            ...device,
            switch_appliances: edit(switch_appliances, ({ _id }) => stripCachePrefix(_id)),
          };
        }),
      );
    if (kind === 'rooms')
      devices.value.update(
        (list) => list && { ...list, rooms: edit(list.rooms, ({ room_id }) => room_id) },
      );
    if (kind === 'remotes')
      remotes.value.update(
        (all) => all && { ...all, appliances: edit(all.appliances, ({ _id }) => _id) },
      );
    if (kind === 'scenes') scenes.value.update((all) => all && edit(all, sceneRecordId));
    const list = listNameOf[kind];
    this.asOfMs[list] = performance.now();
    // An answer under way may not know of it.
    this[list].markChanged();
    if (this.lastAnswers()[list]?.whole) this.cache.save(list, this.home(), this[list].value());
  }

  /** Something has come, gone or moved: whoever shows the list reads it anew now. */
  private invalidate(kind: HomeListName) {
    this.lastAnswers.update(({ [kind]: _, ...others }) => others);
    if (this[kind].value()) this[kind].load();
  }

  /** Nothing of one home or user passes for that of the next. */
  private resetIfHomeChanged() {
    const [home, user] = [this.local.getCurrentHome() ?? '', this.session.endedCount()];
    if (home === this.home() && user === this.sessionCount) return;
    this.home.set(home);
    this.sessionCount = user;
    this.lastAnswers.set({});
    this.prefetchedMs.clear();
    Object.assign(this.asOfMs, { devices: 0, remotes: 0, scenes: 0 });
    for (const list of [this.devices, this.remotes, this.scenes]) list.reset();
  }

  private createList<List extends object>(
    kind: HomeListName,
    ask: (home: string, ok: Ok<List>, err: Err) => void,
  ): CloudData<List> {
    const list = cloudData<List>(
      (ok, err) => {
        const home = this.home();
        const recalled = this.loadCached(kind, home, list);
        const failed: Err = (failure) => void recalled.then(() => err(failure));
        if (!home || this.local.getInternetStatus() === 'offline') failed();
        else ask(home, (answer) => ok(answer), failed);
      },
      (answer, _origin, askedMs) => {
        const whole = isIntact(answer);
        this.lastAnswers.update((told) => ({ ...told, [kind]: { askedMs, whole } }));
        this.asOfMs[kind] = askedMs;
        if (whole) this.cache.save(kind, this.home(), answer);
      },
    );
    return list;
  }

  private async loadCached<List>(kind: HomeListName, home: string, list: CloudData<List>) {
    if (list.value()) return;
    const known = await this.cache.load<List>(kind, home);
    if (known && !list.value() && home === this.home()) list.value.set(known);
  }
}

/**
 * The home's records for a page, which has these lists renewed whenever they may have grown old: on
 * entry, when the home or its devices changed, and as `onReturn` tells. A page that was opened from
 * one of the lists need not read it again: it says how old it may be when it opens.
 */
export function homeRecords(kinds: readonly HomeListName[], maxAgeMs?: number): HomeRecords {
  const records = inject(HomeRecords);
  const renew = () => records.refresh(kinds);
  let isNew = true;
  onPageEnter(() => {
    records.refresh(kinds, isNew ? maxAgeMs : 0);
    isNew = false;
  });
  onRefreshDue(renew);
  onAppEventWhileShown('__entered_home', renew);
  return records;
}
