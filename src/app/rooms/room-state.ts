import { computed, inject, Service, signal } from '@angular/core';
import { AppConstants } from '../core/brand/app-constants';
import { commandRoad } from '../core/devices/command-road';
import { deviceFeed } from '../core/devices/device-feed';
import { devicesOfRoom } from '../core/devices/known-device';
import { LiveDevice } from '../core/devices/live-device';
import { energyOfToday } from '../core/devices/todays-energy';
import { Say } from '../core/dialogs/say.service';
import { outputName } from '../core/help/devices';
import { DeviceInfo, RoomSwitches, SwitchAppliance } from '../core/model/device';
import { afterFrame } from '../core/pages/after-frame';
import { slidIn } from '../core/pages/on-entry';
import { reading } from '../core/pages/reading';
import { visitOf } from '../core/pages/visit';
import { whenOnline } from '../core/pages/when-online';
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
}

const refreshMs = 1500;
const shownTypes = ['toggle', 'regulator', 'dual', 'color'];
const { CURTAINS, THERMOSTATS, DOOR_SENSORS } = AppConstants;

/** The switches and devices of the room on screen. */
@Service({ autoProvided: false })
export class RoomState {
  private readonly ds = inject(DataService);
  private readonly local = inject(LocalService);
  private readonly meta = inject(MetaService);
  private readonly say = inject(Say);
  private readonly slidIn = slidIn();

  readonly visit = visitOf('SwitchesInRoomPage');
  readonly feed = deviceFeed('room');
  readonly road = commandRoad(this.feed, () => this.doRefresh(true, true));
  /** Decides the layout, which no short loss changes; commands go by the status of their own moment. */
  readonly online = signal(this.local.getInternetStatus() === 'online');
  readonly displayColors = computed(() => this.meta.displayColors());

  readonly list = reading<RoomSwitches>(
    (ok, err) => {
      // What is shown already is newer than the cache.
      const cacheFirst = this.online() && !this.list.value();
      const take = (answer: RoomSwitches, origin?: 'server') => {
        // Without the cloud, a room that was never opened before looks like an empty one.
        if (origin || devicesOfRoom(answer).length) ok(answer, origin);
        else err();
      };
      this.ds.getSwitchesInRoom(this.visit()!.room_id, take, err, cacheFirst);
    },
    (answer, origin, askedMs) => this.take(answer, origin ? askedMs : 0),
  );
  readonly energy = energyOfToday(() => Object.keys(this.devicesInfo));
  readonly refreshing = signal(false);
  readonly reportsPower = signal(false);
  devicesInfo: Record<string, DeviceInfo> = {};
  /** The devices whose energy was read. */
  private measured = '';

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
    // The user goes on without the cloud.
    whileAlive('wubo_internet', (status) => status === 'go_offline' && this.online.set(false));
    whenOnline(() => {
      this.online.set(true);
      // An answer that was lost may have been one to a change.
      this.getSwitchesData();
    });
    whileShown('__resumed', () => {
      // Just woken, a phone may have no network yet.
      if (this.online() && navigator.onLine) this.getSwitchesData();
      // Another day may have begun since the chart was drawn.
      this.energy.renew();
    });
  }

  /** On the way in from the rooms tab; a page that lay over this one may have changed its records. */
  enter() {
    if (!this.list.value()) return this.getSwitchesData();
    this.feed.changed();
    this.doRefresh();
    this.energy.renew();
  }

  readonly getSwitchesData = () => {
    const visit = this.visit();
    if (!visit) return;
    // A page that lay over this one may have changed the records.
    this.feed.changed();
    this.list.load();
  };

  /** Has the devices tell how they are. */
  doRefresh(toast = false, force = false) {
    this.feed.ask(force);
    this.refreshing.set(true);
    setTimeout(() => this.refreshing.set(false), refreshMs);
    if (toast) this.say.toast('common.refreshing');
  }

  /** The cloud was asked at that time; the cache has none. */
  private take(answer: RoomSwitches, askedMs = 0) {
    const { devicesInfo = {}, power_flag } = answer;
    this.devicesInfo = devicesInfo;
    this.feed.know(devicesOfRoom(answer), askedMs);
    afterFrame(() => this.feed.ask());
    // The cache has no flag of its own, and the chart must not push the tiles away when it comes.
    const reports = Object.values(devicesInfo).some(({ reports_power }) => reports_power);
    this.reportsPower.set(power_flag ?? reports);
    const devices = Object.keys(devicesInfo).join();
    if (!this.online() || !this.reportsPower() || devices === this.measured) return;
    this.measured = devices;
    void this.slidIn.then(() => this.energy.load());
  }

  nameOf = ({ name, device_id = '', switch_no }: SwitchAppliance) =>
    outputName(name, this.feed.device(device_id)?.about().name, switch_no);

  private devicesOf(types: Record<string, 1>) {
    const isOne = ({ about }: LiveDevice) => (about().info.device_Type?.identifier ?? '') in types;
    return computed(() => this.feed.devices().filter(isOne));
  }
}
