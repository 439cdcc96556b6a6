import { computed, effect, inject, Service, signal, untracked } from '@angular/core';
import { AppConstants } from '../core/brand/app-constants';
import { commandRoad } from '../core/devices/command-road';
import { deviceFeed } from '../core/devices/device-feed';
import { devicesOfHome, devicesOfRoom, isHidden, KnownDevice } from '../core/devices/known-device';
import { LiveDevice } from '../core/devices/live-device';
import { todaysEnergy } from '../core/devices/todays-energy';
import { Say } from '../core/dialogs/say.service';
import { outputName } from '../core/utils/devices';
import { homeRecords } from '../core/homes/home-records';
import { shownRecord } from '../core/homes/shown-record';
import { DeviceInfo, OtherDevice, RoomSwitches, SwitchAppliance } from '../core/model/device';
import { afterFrame } from '../core/pages/after-frame';
import { whenPageEntered } from '../core/pages/on-entry';
import { cloudData } from '../core/pages/cloud-data';
import { pageParams } from '../core/pages/page-params';
import { onRefreshDue, whenOnline } from '../core/pages/refresh';
import { onAppEvent } from '../core/pages/on-app-event';
import { DataService } from '../core/rest/data.service';
import { MetaService } from '../core/rest/meta.service';
import { LocalService } from '../core/storage/local.service';
import { ownScreenOf } from './device-pages';

declare module '../core/pages/page-params-types' {
  interface PageParams {
    SwitchesInRoomPage: RoomVisit;
  }
}

export interface RoomVisit {
  room_id: string;
  /** Until the home's records tell it. */
  room_name: string;
}

const refreshMs = 1500;
/** The home's records are read on the tabs already. */
const maxAgeMs = 60_000;
const shownTypes = ['toggle', 'regulator', 'dual', 'color'];
const { CURTAINS, THERMOSTATS, DOOR_SENSORS } = AppConstants;

/** The switches and devices of the room on screen. */
@Service({ autoProvided: false })
export class RoomState {
  private readonly ds = inject(DataService);
  private readonly local = inject(LocalService);
  private readonly meta = inject(MetaService);
  private readonly say = inject(Say);
  private readonly slidIn = whenPageEntered();

  private readonly visit = pageParams('SwitchesInRoomPage');
  readonly id = computed(() => this.visit()?.room_id ?? '');
  private readonly records = homeRecords(['devices'], maxAgeMs);
  private readonly record = shownRecord('SwitchesInRoomPage', 'rooms', this.id);
  readonly home = this.records.home;
  readonly name = computed(() => this.record()?.room_name ?? this.visit()?.room_name ?? '');
  readonly feed = deviceFeed('room');
  readonly road = commandRoad(this.feed, () => this.doRefresh(true, true));
  /** Decides the layout, which no short loss changes; commands go by the status of their own moment. */
  readonly online = signal(this.local.getInternetStatus() === 'online');
  readonly displayColors = computed(() => this.meta.displayColors());

  /** It alone tells all that the cloud knows of the room's devices. */
  readonly list = cloudData<RoomSwitches>(
    (ok, err) => {
      // What is shown already is newer than the cache.
      const cacheFirst = this.online() && !this.list.value();
      const take = (answer: RoomSwitches, origin?: 'server') => {
        // Without the cloud, a room that was never opened before looks like an empty one.
        if (origin || answer.switchAppliances.length || Object.keys(answer.devicesInfo).length)
          ok(answer, origin);
        else err();
      };
      this.ds.background.getSwitchesInRoom(this.id(), take, err, cacheFirst);
    },
    (answer, origin, askedMs) =>
      this.take(devicesOfRoom(answer, { id: this.id(), name: this.name() }), origin ? askedMs : 0),
  );
  readonly energy = todaysEnergy(() => this.feed.devices().map(({ id }) => id));
  readonly refreshing = signal(false);
  /** The cache has no flag of its own, and the chart must not push the tiles away when it comes. */
  readonly reportsPower = computed(
    () =>
      this.list.value()?.power_flag ??
      this.feed.devices().some(({ about }) => about().info.reports_power),
  );
  /** The devices whose energy was read. */
  private measured = '';

  /** All outputs in the order that the user gave them, also those without a tile. */
  readonly switches = computed(() =>
    this.feed
      .devices()
      .flatMap(({ about }) => about().switches.toSorted((a, b) => a.switch_no - b.switch_no))
      .filter((record) => !isHidden(record))
      .sort((a, b) => (a.switch_index ?? 0) - (b.switch_index ?? 0)),
  );
  readonly tiles = computed(() =>
    this.switches()
      .filter(({ name, switch_type }) => name && shownTypes.includes(switch_type))
      .flatMap(({ device_id = '', switch_no }) => this.feed.switchOf(device_id, switch_no) ?? []),
  );
  readonly curtains = this.devicesOf(CURTAINS);
  readonly thermostats = this.devicesOf(THERMOSTATS);
  private readonly doorSensors = this.devicesOf(DOOR_SENSORS);
  /** Devices with screens of their own. */
  readonly ownScreens = computed(() => {
    const listed = this.record()?.devices ?? [];
    const ids = new Set(listed.map(({ wd_id }) => wd_id));
    const others = this.doorSensors().filter(({ id }) => !ids.has(id));
    // A pump has its keys here.
    const isShown = (device: OtherDevice) => !['motor', undefined].includes(ownScreenOf(device));
    return [...listed, ...others.map(otherDevice)].filter(isShown);
  });
  /** Nothing is known of it yet. */
  readonly isLoading = computed(
    () => this.list.status() === 'loading' && !this.feed.devices().length,
  );
  readonly isEmpty = computed(() => !!this.list.value() && !this.feed.devices().length);

  constructor() {
    // What the home's list tells of the room is shown until the room's own has come.
    effect(() => {
      const room = this.record();
      if (!room || this.list.value()) return;
      const devices = devicesOfHome({ rooms: [{ ...room, room_name: this.name() }] });
      untracked(() => this.take(devices, this.records.asOfMs.devices));
    });
    // Devices come and go on the pages that cover this one.
    onAppEvent('REFRESH_DEVICES', this.load);
    // The user goes on without the cloud.
    onAppEvent('wubo_internet', (status) => status === 'go_offline' && this.online.set(false));
    whenOnline(() => this.online.set(true));
    onRefreshDue(() => this.enter());
  }

  /** On the way in, and when it has been open for long: others may have changed the room. */
  enter() {
    this.load();
    if (this.energy.value()) this.energy.load();
  }

  readonly load = () => {
    if (this.id()) this.list.load();
  };

  /** Has the devices tell how they are. */
  doRefresh(toast = false, force = false) {
    this.feed.ask(force);
    this.refreshing.set(true);
    setTimeout(() => this.refreshing.set(false), refreshMs);
    if (toast) this.say.toast('common.refreshing');
  }

  /** By the devices' own ids. */
  devicesInfo = () =>
    Object.fromEntries(
      this.feed.devices().map(({ id, about }) => [id, about().info as DeviceInfo]),
    );

  private take(devices: KnownDevice[], askedMs: number) {
    this.feed.know(devices, askedMs);
    afterFrame(() => {
      this.feed.ask();
      const ids = devices.map(({ id }) => id).join();
      if (!this.online() || !this.reportsPower() || ids === this.measured) return;
      this.measured = ids;
      void this.slidIn.then(() => this.energy.load());
    });
  }

  nameOf = ({ name, device_id = '', switch_no }: SwitchAppliance) =>
    outputName(name, this.feed.device(device_id)?.about().name, switch_no);

  private devicesOf(types: Record<string, 1>) {
    const isOne = ({ about }: LiveDevice) => (about().info.device_Type?.identifier ?? '') in types;
    return computed(() => this.feed.devices().filter(isOne));
  }
}

const otherDevice = ({ id, about }: LiveDevice): OtherDevice => {
  const { recordId, name, info } = about();
  return { _id: recordId, wd_id: id, device_name: name, device_info: info as DeviceInfo };
};
