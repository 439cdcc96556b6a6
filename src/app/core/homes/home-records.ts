import { computed, effect, inject, Service, Signal, signal, untracked } from '@angular/core';
import { EventsService } from '../events.service';
import { stripCachePrefix } from '../utils/record-ids';
import { RoomsDeviceList, SwitchAppliance, UserDevice } from '../model/device';
import { Err, Ok } from '../model/http-error';
import { IrAppliance, IrAppliances } from '../model/infrared';
import { Request } from '../requests';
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
import { homeTracker } from './home-tracker';
import { sceneRecordId } from './scene-record-id';
import { RecordEdit, recordSaver } from '../records/save-record';

/** What can be looked up by its id, with the type of its record. */
export interface HomeRecordTypes {
  rooms: RoomEntry;
  devices: UserDevice;
  switches: SwitchAppliance;
  remotes: IrAppliance;
  /** Scenes and routines. */
  scenes: SceneRecord;
}

/** The cloud's list that contains each kind. */
const listNameOf = {
  rooms: 'devices',
  devices: 'devices',
  switches: 'devices',
  remotes: 'remotes',
  scenes: 'scenes',
} as const satisfies Record<keyof HomeRecordTypes, HomeListName>;

/** A prefetched list that is older is loaded again. */
const prefetchMaxAgeMs = 10_000;
const requestedRelations = 'room,swappliance,wubodevice,deviceType';

/**
 * The records of the current home, first from the cache, then from the cloud. They are immutable: pages
 * keep an id, look up its record, and report changes with `change`.
 */
@Service()
export class HomeRecords {
  private readonly ds = inject(DataService).background;
  private readonly cache = inject(HomeCache);
  private readonly local = inject(LocalService);
  private readonly session = inject(SessionService);

  /** Id of the current home; empty without one. */
  readonly home = signal(this.local.getCurrentHome() ?? '');
  private readonly tracker = homeTracker();

  readonly devices = this.createList<RoomsDeviceList>('devices', (home, ok, err) => {
    // Either part may be missing.
    const onList = (list: Partial<RoomsDeviceList>) =>
      ok(derivedFrom(list, { rooms: list.rooms ?? [], other_devices: list.other_devices ?? [] }));
    this.ds.getSboards(home, onList, err, false, requestedRelations);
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
   * When each list was last loaded from the cloud. Only a complete list proves that a missing record was
   * deleted.
   */
  private readonly lastAnswers = signal<
    Partial<Record<HomeListName, { askedMs: number; isComplete: boolean }>>
  >({});

  /** The age of each list as a `performance.now()` time; 0 for a list from the cache. */
  readonly asOfMs: Record<HomeListName, number> = { devices: 0, remotes: 0, scenes: 0 };

  private readonly saveRecord = recordSaver();
  private readonly prefetchedMs = new Map<HomeListName, number>();
  private readonly deletedHere = new Set<string>();

  readonly index: Signal<HomeIndex> = computed(() =>
    buildHomeIndex(
      roomEntries(this.devices.value() ?? { rooms: [], other_devices: [] }),
      this.remotes.value()?.appliances,
      this.scenes.value(),
    ),
  );

  constructor() {
    const events = inject(EventsService);
    this.tracker.enter(this.home());
    events.subscribe('__entered_home', () => this.resetIfHomeChanged());
    events.subscribe('signed-in', () => this.resetIfHomeChanged());
    events.subscribe('REFRESH_DEVICES', () => this.invalidate('devices'));
    effect(() => {
      this.session.endedCount();
      untracked(() => this.resetIfHomeChanged());
    });
  }

  /** Loads lists before their screen opens: its first `refresh` uses them. */
  prefetch(names: readonly HomeListName[]) {
    this.refresh(names);
    for (const name of names) this.prefetchedMs.set(name, performance.now());
  }

  /** Loads these lists again, unless they are newer than `maxAgeMs`. */
  refresh(names: readonly HomeListName[], maxAgeMs = 0) {
    this.resetIfHomeChanged();
    if (!this.home()) return;
    for (const name of names) {
      const prefetchedMs = this.prefetchedMs.get(name) ?? -Infinity;
      this.prefetchedMs.delete(name);
      if (performance.now() - prefetchedMs < prefetchMaxAgeMs) continue;
      const { askedMs = -Infinity } = this.lastAnswers()[name] ?? {};
      if (performance.now() - askedMs > maxAgeMs) this[name].load();
    }
  }

  /** Returns the devices without waiting for the cloud. */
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

  /** Whether a complete list, requested at `sinceMs` or later, no longer contains the record. */
  isGone(kind: keyof HomeRecordTypes, id: string, sinceMs = 0): boolean {
    const { isComplete = false, askedMs = 0 } = this.lastAnswers()[listNameOf[kind]] ?? {};
    return isComplete && askedMs >= sinceMs && !this.find(kind, id);
  }

  /** Deleted on this phone: the user need not be told. */
  wasDeletedHere = (kind: keyof HomeRecordTypes, id: string) =>
    this.deletedHere.has(`${kind} ${id}`);

  /** Call when the cloud has accepted the changes; without `changes` the record was deleted. */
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
    const updateDevices = (change: (devices: UserDevice[]) => UserDevice[]) =>
      devices.value.update(
        (list) =>
          list && {
            rooms: list.rooms.map((room) => ({ ...room, devices: change(room.devices) })),
            other_devices: change(list.other_devices),
          },
      );
    if (kind === 'devices') updateDevices((all) => edit(all, ({ _id }) => _id));
    if (kind === 'switches')
      updateDevices((all) =>
        all.map((device) => {
          const { switch_appliances = [] } = device;
          const hasSwitch = switch_appliances.some(({ _id }) => stripCachePrefix(_id) === id);
          if (!hasSwitch) return device;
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
    this[list].markChanged();
    if (this.lastAnswers()[list]?.isComplete)
      this.cache.save(list, this.home(), this[list].value());
  }

  /**
   * Sends an edit of the newest record; `ok` gets the content that was sent. The lists of `related`
   * records are loaded too; if that fails, the edit uses the known ones.
   */
  save<Kind extends keyof HomeRecordTypes, Content>(
    kind: Kind,
    id: string,
    edit: RecordEdit<HomeRecordTypes[Kind], Content>,
    related: readonly HomeListName[] = [],
  ): Request<Content> {
    // Related lists are requested last: what they lack is then gone for every record.
    const lists = [listNameOf[kind], ...related];
    const load = (onEnd?: (isLoaded: boolean) => void) =>
      void Promise.all(
        lists.map((list) => new Promise<boolean>((done) => this[list].load(done))),
      ).then(([isLoaded = false]) => onEnd?.(isLoaded));
    return this.saveRecord(id, { load }, () => this.find(kind, id), edit);
  }

  /**
   * Call when the cloud has a record that the list lacks: loads the list if it is in use, and until then
   * takes no record for deleted.
   */
  invalidate(name: HomeListName) {
    this.lastAnswers.update(({ [name]: _, ...others }) => others);
    if (this[name].value()) this[name].load();
  }

  private resetIfHomeChanged() {
    const home = this.local.getCurrentHome() ?? '';
    if (!this.tracker.enter(home)) return;
    this.home.set(home);
    this.lastAnswers.set({});
    this.prefetchedMs.clear();
    Object.assign(this.asOfMs, { devices: 0, remotes: 0, scenes: 0 });
    for (const list of [this.devices, this.remotes, this.scenes]) list.reset();
  }

  private createList<List extends object>(
    name: HomeListName,
    request: (home: string, ok: Ok<List>, err: Err) => void,
  ): CloudData<List> {
    const list = cloudData<List>(
      (ok, err) => {
        const home = this.home();
        const cacheLoaded = this.loadCached(name, home, list);
        // After the cache, so that the status becomes "failed" only without any data.
        const onError: Err = (failure) => void cacheLoaded.then(() => err(failure));
        if (!home || this.local.getInternetStatus() === 'offline') onError();
        else request(home, (answer) => ok(answer), onError);
      },
      (answer, _origin, askedMs) => {
        const isComplete = isIntact(answer);
        this.lastAnswers.update((all) => ({ ...all, [name]: { askedMs, isComplete } }));
        this.asOfMs[name] = askedMs;
        if (isComplete) this.cache.save(name, this.home(), answer);
      },
    );
    return list;
  }

  private async loadCached<List>(name: HomeListName, home: string, list: CloudData<List>) {
    if (list.value()) return;
    const isCurrent = this.tracker.remember();
    const cached = await this.cache.load<List>(name, home);
    if (cached && !list.value() && isCurrent()) list.value.set(cached);
  }
}

/**
 * The home's records for a page, which keeps these lists up to date. With `maxAgeMs` the page first uses
 * a list that its opener has just loaded.
 */
export function homeRecords(names: readonly HomeListName[], maxAgeMs?: number): HomeRecords {
  const records = inject(HomeRecords);
  const refresh = () => records.refresh(names);
  let isNew = true;
  onPageEnter(() => {
    records.refresh(names, isNew ? maxAgeMs : 0);
    isNew = false;
  });
  onRefreshDue(refresh);
  onAppEventWhileShown('__entered_home', refresh);
  return records;
}
