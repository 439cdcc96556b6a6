import { computed, inject, Service, signal } from '@angular/core';
import { AppConstants } from '../core/brand/app-constants';
import { commandRoad } from '../core/devices/command-road';
import { deviceFeed } from '../core/devices/device-feed';
import { HomeConnection } from '../core/devices/home-connection';
import { devicesOfRoomsTab, KnownDevice } from '../core/devices/known-device';
import { Camera } from '../core/model/camera';
import { HomeRooms, OtherDevice, RoomsDeviceList } from '../core/model/device';
import { afterFrame } from '../core/pages/after-frame';
import { newestOnly } from '../core/pages/attempts';
import { whileAlive, whileShown } from '../core/pages/while-shown';
import { DataService } from '../core/rest/data.service';
import { CACHE_DICT, CacheStoreService } from '../core/storage/cache-store.service';
import { LocalService } from '../core/storage/local.service';
import { GroupSwitch, groupSwitches } from './group-switches';
import { LiveRoom } from './live-room';
import type { RoomVisit } from './room-state';

const { MOTORS, LOCKS, DOOR_SENSORS, TY_SMART_CAM, TT_GATEWAYS } = AppConstants;
/** Devices with screens of their own; all others show their switches. */
const kinds = { motor: MOTORS, lock: LOCKS, doorSensor: DOOR_SENSORS, camera: TY_SMART_CAM };
export type OwnScreenKind = keyof typeof kinds;

export const infoOf = ({ device_info }: OtherDevice) => [device_info ?? []].flat()[0];
const typeOf = (device: OtherDevice) => infoOf(device)?.dev_type ?? device.device_type ?? '';
const kindOf = (device: OtherDevice) =>
  (Object.keys(kinds) as OwnScreenKind[]).find((kind) => typeOf(device) in kinds[kind]);

/** The rooms of the home in use and its devices outside rooms. */
@Service({ autoProvided: false })
export class RoomsState {
  private readonly connection = inject(HomeConnection);
  private readonly ds = inject(DataService);
  private readonly local = inject(LocalService);
  private readonly ps = inject(CacheStoreService);
  private readonly newest = newestOnly();
  private readonly newestCameras = newestOnly();

  readonly feed = deviceFeed('rooms');
  readonly road = commandRoad(this.feed);

  /** Decides the layout; commands go by the status of their own moment. */
  readonly online = signal(this.local.getInternetStatus() !== 'offline');
  readonly state = signal<'loading' | 'loaded' | 'failed'>('loading');
  readonly rooms = signal<readonly LiveRoom[]>([]);
  readonly unseen = signal(0);
  /** What group control can switch. */
  readonly groupable = signal<readonly GroupSwitch[]>([]);

  private readonly others = signal<readonly OtherDevice[]>([]);
  private readonly allCameras = signal<readonly Camera[]>([]);
  /** Cameras added by address; they follow the rooms, which would push them away. */
  readonly cameras = computed(() => (this.state() === 'loading' ? [] : this.allCameras()));
  readonly ownScreens = computed(() =>
    this.others().flatMap((device) => {
      const kind = kindOf(device);
      // A motor's screen opens only with the cloud.
      return kind && (kind !== 'motor' || this.online()) ? { kind, device } : [];
    }),
  );
  readonly switches = computed(() =>
    this.others()
      .filter((device) => !kindOf(device))
      .flatMap(({ wd_id, switch_appliances = [] }) =>
        switch_appliances
          .filter(({ name }) => name)
          .flatMap(({ switch_no }) => this.feed.switchOf(wd_id, switch_no) ?? []),
      ),
  );
  readonly isEmpty = computed(
    () =>
      this.state() === 'loaded' &&
      !this.rooms().length &&
      !this.ownScreens().length &&
      !this.switches().length,
  );
  /** The room that was opened from here last. */
  visit?: RoomVisit | undefined;
  private home?: string | undefined;

  constructor() {
    // Devices come and go on the pages that cover this one.
    whileAlive('REFRESH_DEVICES', this.load);
    // Others may take the user out of the home.
    whileShown('__entered_home', this.load);
    whileShown('wubo_internet', (status) => {
      // The status is stored when everyone has heard of it.
      if (status === 'online') queueMicrotask(this.load);
    });
  }

  /** On the way back from a room, whose screen has heard its devices meanwhile. */
  enter() {
    for (const device of this.visit?.devices?.() ?? []) this.feed.device(device.id)?.learn(device);
    this.visit = undefined;
    this.load();
  }

  readonly load = () => {
    this.readStatus();
    const home = this.local.getCurrentHome();
    if (home !== this.home) this.forget();
    // A page that lay over this one may have changed the records.
    else this.feed.changed();
    this.home = home;
    if (!home) return;
    if (this.state() === 'failed') this.state.set('loading');
    const failed = () => this.state.update((state) => (state === 'loaded' ? state : 'failed'));
    const take = this.newest((answer: HomeRooms, origin?: 'server') => {
      // Even a home without rooms is one record: the cache never saw this one.
      if (!origin && !answer.length) failed();
      // What is shown already is newer than the cache.
      else if (origin || this.state() !== 'loaded') this.take(answer);
    });
    const takeCameras = this.newestCameras((cameras: Camera[]) => this.allCameras.set(cameras));
    // Asked first: a tile that came after the rooms' would push the switches down.
    this.ds.getCameras(home, this.local.getUser()?._id, takeCameras, () => undefined);
    this.ds.getRooms(home, take, failed);
    if (!this.online()) return;
    // The first request of the session may be the one that finds the cloud missing.
    this.ds.getUnseenNotifications((count) => this.unseen.set(count), this.readStatus);
  };

  gateways = () => this.others().filter(({ device_type = '' }) => device_type in TT_GATEWAYS);

  devicesInfo = () => Object.fromEntries(this.others().map((one) => [one.wd_id, infoOf(one)]));

  /** Follows the positions that their records carry. */
  sort() {
    const position = (room: LiveRoom) => room.record().room_index ?? 0;
    this.rooms.update((rooms) => rooms.toSorted((a, b) => position(a) - position(b)));
  }

  private take(answer: HomeRooms) {
    const { rooms = [], other_devices = [] } = answer[0] ?? {};
    const known = new Map(this.rooms().map((room) => [room.record().room_id, room]));
    const devices = devicesOfRoomsTab(answer);
    this.feed.know(devices);
    this.rooms.set(
      rooms.map((record) => {
        const room = known.get(record.room_id);
        room?.record.set(record);
        return room ?? new LiveRoom(record, this.feed);
      }),
    );
    this.sort();
    this.others.set(other_devices);
    this.state.set('loaded');
    // The tiles come first.
    afterFrame(() => void this.goOn(devices));
  }

  private async goOn(devices: KnownDevice[]) {
    // The next tap is likely one on a room.
    import('./switches-in-room.page').catch(() => undefined);
    this.connection.listen(devices);
    // After a restart without internet the addresses of the last time are all there is.
    await this.local.updateDomainMap2();
    this.feed.ask();
    await this.getDevicesFromCache();
  }

  private async getDevicesFromCache() {
    const key = `devices2_${this.home}`;
    const kept = await this.ps
      .getCacheData<Record<string, RoomsDeviceList | undefined>>(CACHE_DICT.DASHBOARD)
      .catch(() => undefined);
    const devices = kept?.[key];
    if (devices) this.groupable.set(groupSwitches(devices));
  }

  private forget() {
    this.state.set('loading');
    this.rooms.set([]);
    this.others.set([]);
    this.allCameras.set([]);
    this.groupable.set([]);
    this.feed.know([]);
  }

  private readonly readStatus = () => this.online.set(this.local.getInternetStatus() !== 'offline');
}
