import { computed, inject, Service, Signal, signal } from '@angular/core';
import { TranslateService } from '@ngx-translate/core';
import { AppConstants } from '../core/brand/app-constants';
import { commandRoad } from '../core/devices/command-road';
import { deviceFeed } from '../core/devices/device-feed';
import { midnight, noEnergy, todayOf, todaysEnergy } from '../core/devices/energy';
import { devicesOfRoom } from '../core/devices/known-device';
import { LiveDevice } from '../core/devices/live-device';
import { ToastService } from '../core/dialogs/toast.service';
import { DeviceInfo, DeviceReachability, RoomSwitches } from '../core/model/device';
import { afterFrame } from '../core/pages/after-frame';
import { newestOnly } from '../core/pages/attempts';
import { slidIn } from '../core/pages/on-entry';
import { visitOf } from '../core/pages/visit';
import { whileAlive, whileShown } from '../core/pages/while-shown';
import { DataService } from '../core/rest/data.service';
import { MetaService } from '../core/rest/meta.service';
import { LocalService } from '../core/storage/local.service';

declare module '../core/pages/page-records' {
  interface PageRecords {
    SwitchesInRoomPage: RoomVisit;
  }
}

export interface RoomVisit {
  room_id: string;
  room_name: string;
  /** The home. */
  def: string;
  /** What the rooms tab knows of the home's devices. */
  device_statuses?: Record<string, DeviceReachability>;
  /** What this screen knows of the room's devices, for the rooms tab when it is shown again. */
  devices?: Signal<readonly LiveDevice[]>;
}

const refreshMs = 1500;
const shownTypes = ['toggle', 'regulator', 'dual', 'color'];
const { CURTAINS, THERMOSTATS, DOOR_SENSORS } = AppConstants;

/** The switches and devices of the room on screen. */
@Service({ autoProvided: false })
export class RoomState {
  private readonly ds = inject(DataService);
  private readonly local = inject(LocalService);
  private readonly toast = inject(ToastService);
  private readonly translate = inject(TranslateService);
  private readonly newest = newestOnly();
  private readonly slidIn = slidIn();

  readonly visit = visitOf('SwitchesInRoomPage', 'RoomsPage');
  readonly feed = deviceFeed('room');
  readonly road = commandRoad(this.feed, () => this.doRefresh(true, true));
  /** Decides the layout; commands go by the status of their own moment. */
  readonly online = this.local.getInternetStatus() === 'online';
  readonly displayColors = inject(MetaService).displayColors();

  readonly state = signal<'loading' | 'loaded' | 'failed'>('loading');
  readonly refreshing = signal(false);
  readonly reportsPower = signal(false);
  readonly energy = signal(noEnergy);
  devicesInfo: Record<string, DeviceInfo> = {};

  /** All outputs in the order that the user gave them, also those without a tile. */
  readonly switches = computed(() =>
    this.feed
      .devices()
      .flatMap(({ about }) => about().switches.toSorted((a, b) => a.switch_no - b.switch_no))
      .sort((a, b) => (a.switch_index ?? 0) - (b.switch_index ?? 0)),
  );
  readonly tiles = computed(() =>
    this.switches()
      .filter(({ name, switch_type }) => name && shownTypes.includes(switch_type))
      .flatMap(({ device_id = '', switch_no }) => this.feed.switchOf(device_id, switch_no) ?? []),
  );
  readonly curtains = this.devicesOf(CURTAINS);
  readonly thermostats = this.devicesOf(THERMOSTATS);
  readonly doorSensors = this.devicesOf(DOOR_SENSORS);

  constructor() {
    // Devices come and go on the pages that cover this one.
    whileAlive('REFRESH_DEVICES', this.getSwitchesData);
    // An answer that was lost may have been one to a change.
    whileAlive('wubo_internet', (status) => {
      // The status is stored when everyone has heard of it.
      if (status === 'online') queueMicrotask(this.getSwitchesData);
    });
    whileShown('__resumed', this.renewChart);
  }

  /** On the way in from the rooms tab; a page that lay over this one may have changed its records. */
  enter() {
    if (this.state() !== 'loaded') return this.getSwitchesData();
    this.feed.changed();
    this.doRefresh();
    this.renewChart();
  }

  readonly getSwitchesData = () => {
    const visit = this.visit();
    if (!visit) return;
    visit.devices = this.feed.devices;
    // A page that lay over this one may have changed the records.
    this.feed.changed();
    this.state.update((state) => (state === 'loaded' ? state : 'loading'));
    const take = this.newest((answer: RoomSwitches, origin?: 'server') => {
      this.take(answer, origin === 'server');
    });
    const failed = () => this.state.update((state) => (state === 'loaded' ? state : 'failed'));
    // What is shown already is newer than the cache.
    const cacheFirst = this.online && this.state() !== 'loaded';
    this.ds.getSwitchesInRoom(visit.room_id, take, failed, cacheFirst);
  };

  /** Has the devices tell how they are. */
  doRefresh(toast = false, force = false) {
    this.feed.ask(force);
    this.refreshing.set(true);
    setTimeout(() => this.refreshing.set(false), refreshMs);
    if (toast)
      void this.toast.bottomToast_Short(this.translate.instant('common.refreshing') as string);
  }

  private take(answer: RoomSwitches, fromCloud: boolean) {
    const { devicesInfo = {}, power_flag } = answer;
    this.devicesInfo = devicesInfo;
    this.feed.know(devicesOfRoom(answer), this.visit()?.device_statuses);
    afterFrame(() => this.feed.ask());
    // Without the cloud, a room that was never opened before looks like an empty one.
    this.state.set(fromCloud || this.feed.devices().length ? 'loaded' : 'failed');
    // The cache has no flag of its own, and the chart must not push the tiles away when it comes.
    const reports = Object.values(devicesInfo).some(({ reports_power }) => reports_power);
    this.reportsPower.set(power_flag ?? reports);
    if (fromCloud && power_flag && this.online) void this.slidIn.then(() => this.startChart());
  }

  /** Another day may have begun since it was drawn. */
  private readonly renewChart = () => {
    const { day } = this.energy();
    if (day && day !== midnight()) this.startChart();
  };

  private startChart() {
    const asked = todayOf(Object.keys(this.devicesInfo), this.local.getCurrentHome() ?? '');
    this.ds.postGetEnergyData(
      asked,
      (points) => this.energy.update((known) => todaysEnergy(points, asked.timefrom, known)),
      (failure) => console.info('The energy of the room is not known', failure),
    );
  }

  private devicesOf(types: Record<string, 1>) {
    const isOne = ({ about }: LiveDevice) => (about().info.device_Type?.identifier ?? '') in types;
    return computed(() => this.feed.devices().filter(isOne));
  }
}
