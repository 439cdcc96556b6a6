import { computed, effect, inject, Service, signal, untracked } from '@angular/core';
import { AppConstants } from '../core/brand/app-constants';
import { deviceCommands } from '../core/devices/device-commands';
import { screenDevices } from '../core/devices/screen-devices';
import {
  devicesOfHome,
  devicesOfRoom,
  isHiddenSwitch,
  ListedDevice,
} from '../core/devices/listed-device';
import { LiveDevice } from '../core/devices/live-device';
import { todaysEnergy } from '../core/devices/todays-energy';
import { Say } from '../core/dialogs/say.service';
import { outputName } from '../core/utils/devices';
import { homeRecords } from '../core/homes/home-records';
import { shownRecord } from '../core/homes/shown-record';
import { DeviceInfo, OtherDevice, RoomSwitches, SwitchAppliance } from '../core/model/device';
import { afterFrame } from '../core/pages/after-frame';
import { whenPageEntered } from '../core/pages/on-page-enter';
import { cloudData } from '../core/pages/cloud-data';
import { pageParams } from '../core/pages/page-params';
import { onRefreshDue, whenOnline } from '../core/pages/refresh';
import { onAppEvent } from '../core/pages/on-app-event';
import { DataService } from '../core/rest/data.service';
import { MetaService } from '../core/rest/meta.service';
import { LocalService } from '../core/storage/local.service';
import { devicePageOf } from './device-pages';

declare module '../core/pages/page-params-types' {
  interface PageParams {
    SwitchesInRoomPage: RoomPageParams;
  }
}

export interface RoomPageParams {
  room_id: string;
  /** Used until the home's records are loaded. */
  room_name: string;
}

const refreshIconMs = 1500;
/** The tabs have already loaded the home's records. */
const maxAgeMs = 60_000;
const tileTypes = ['toggle', 'regulator', 'dual', 'color'];
const { DOOR_SENSORS } = AppConstants;

/** The switches and devices of the room on screen. */
@Service({ autoProvided: false })
export class RoomState {
  private readonly ds = inject(DataService);
  private readonly local = inject(LocalService);
  private readonly meta = inject(MetaService);
  private readonly say = inject(Say);
  private readonly pageEntered = whenPageEntered();

  private readonly params = pageParams('SwitchesInRoomPage');
  readonly id = computed(() => this.params()?.room_id ?? '');
  private readonly records = homeRecords(['devices'], maxAgeMs);
  private readonly record = shownRecord('SwitchesInRoomPage', 'rooms', this.id);
  readonly name = computed(() => this.record()?.room_name ?? this.params()?.room_name ?? '');
  readonly screenDevices = screenDevices('room');
  readonly commands = deviceCommands(this.screenDevices, () => this.doRefresh(true, true));
  /**
   * Decides the layout, so short connection losses do not change it; commands check the connection
   * themselves.
   */
  readonly isOnline = signal(this.local.getInternetStatus() === 'online');
  readonly displayColors = computed(() => this.meta.displayColors());

  /** The only list with everything that the cloud knows of the room's devices. */
  readonly switchList = cloudData<RoomSwitches>(
    (ok, err) => {
      // What is already shown is newer than the cache.
      const cacheFirst = this.isOnline() && !this.switchList.value();
      const onAnswer = (answer: RoomSwitches, origin?: 'server') => {
        // Without the cloud, a room that was never opened before looks empty.
        if (origin || answer.switchAppliances.length || Object.keys(answer.devicesInfo).length)
          ok(answer, origin);
        else err();
      };
      this.ds.background.getSwitchesInRoom(this.id(), onAnswer, err, cacheFirst);
    },
    (answer, origin, askedMs) =>
      this.showDevices(
        devicesOfRoom(answer, { id: this.id(), name: this.name() }),
        origin ? askedMs : 0,
      ),
  );
  readonly energy = todaysEnergy(() => this.screenDevices.devices().map(({ id }) => id));
  readonly isRefreshing = signal(false);
  /**
   * The cached list lacks the flag, and an energy card that appears later would push the tiles
   * down.
   */
  readonly reportsPower = computed(
    () =>
      this.switchList.value()?.power_flag ??
      this.screenDevices.devices().some(({ listed }) => listed().info.reports_power),
  );
  /** Ids of the devices whose energy was loaded. */
  private energyDeviceIds = '';

  /** All switches in the user's order, including those without a tile. */
  readonly switches = computed(() =>
    this.screenDevices
      .devices()
      .flatMap(({ listed }) => listed().switches.toSorted((a, b) => a.switch_no - b.switch_no))
      .filter((record) => !isHiddenSwitch(record))
      .sort((a, b) => (a.switch_index ?? 0) - (b.switch_index ?? 0)),
  );
  readonly liveSwitches = computed(() =>
    this.switches()
      .filter(({ name, switch_type }) => name && tileTypes.includes(switch_type))
      .flatMap(
        ({ device_id = '', switch_no }) =>
          this.screenDevices.findSwitch(device_id, switch_no) ?? [],
      ),
  );
  private readonly doorSensors = this.devicesOfType(DOOR_SENSORS);
  /** Devices with a page of their own. */
  readonly devicesWithPage = computed(() => {
    const listed = this.record()?.devices ?? [];
    const ids = new Set(listed.map(({ wd_id }) => wd_id));
    const unlisted = this.doorSensors().filter(({ id }) => !ids.has(id));
    // The switches of a motor have tiles here.
    const isShown = (device: OtherDevice) => !['motor', undefined].includes(devicePageOf(device));
    return [...listed, ...unlisted.map(toOtherDevice)].filter(isShown);
  });
  /** No device is known yet. */
  readonly isLoading = computed(
    () => this.switchList.status() === 'loading' && !this.screenDevices.devices().length,
  );
  readonly isEmpty = computed(
    () => !!this.switchList.value() && !this.screenDevices.devices().length,
  );

  constructor() {
    // Shows the devices of the home's list until the room's own list is loaded.
    effect(() => {
      const room = this.record();
      if (!room || this.switchList.value()) return;
      const devices = devicesOfHome({ rooms: [{ ...room, room_name: this.name() }] });
      untracked(() => this.showDevices(devices, this.records.asOfMs.devices));
    });
    // Devices are added and removed on pages above this one.
    onAppEvent('REFRESH_DEVICES', this.load);
    // The user has chosen to continue offline.
    onAppEvent('wubo_internet', (status) => status === 'go_offline' && this.isOnline.set(false));
    whenOnline(() => this.isOnline.set(true));
    onRefreshDue(() => this.reload());
  }

  /** Called on page entry and when the data may be outdated. */
  reload() {
    this.load();
    if (this.energy.value()) this.energy.load();
  }

  readonly load = () => {
    if (this.id()) this.switchList.load();
  };

  /** Asks the devices to report their state. */
  doRefresh(toast = false, force = false) {
    this.screenDevices.refresh(force);
    this.isRefreshing.set(true);
    setTimeout(() => this.isRefreshing.set(false), refreshIconMs);
    if (toast) this.say.toast('common.refreshing');
  }

  /** By device id (`wd_id`). */
  devicesInfo = () =>
    Object.fromEntries(
      this.screenDevices.devices().map(({ id, listed }) => [id, listed().info as DeviceInfo]),
    );

  private showDevices(devices: ListedDevice[], asOfMs: number) {
    this.screenDevices.set(devices, asOfMs);
    afterFrame(() => {
      this.screenDevices.refresh();
      const ids = devices.map(({ id }) => id).join();
      if (!this.isOnline() || !this.reportsPower() || ids === this.energyDeviceIds) return;
      this.energyDeviceIds = ids;
      void this.pageEntered.then(() => this.energy.load());
    });
  }

  nameOf = ({ name, device_id = '', switch_no }: SwitchAppliance) =>
    outputName(name, this.screenDevices.find(device_id)?.listed().name, switch_no);

  private devicesOfType(types: Record<string, 1>) {
    const hasType = ({ listed }: LiveDevice) =>
      (listed().info.device_Type?.identifier ?? '') in types;
    return computed(() => this.screenDevices.devices().filter(hasType));
  }
}

const toOtherDevice = ({ id, listed }: LiveDevice): OtherDevice => {
  const { recordId, name, info } = listed();
  return { _id: recordId, wd_id: id, device_name: name, device_info: info as DeviceInfo };
};
