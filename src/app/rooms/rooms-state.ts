import { computed, inject, Service, signal } from '@angular/core';
import { AppConstants } from '../core/brand/app-constants';
import { commandRoad } from '../core/devices/command-road';
import { deviceFeed } from '../core/devices/device-feed';
import { HomeConnection } from '../core/devices/home-connection';
import { HomeDevices } from '../core/devices/home-devices';
import { devicesOfRoomsTab, KnownDevice } from '../core/devices/known-device';
import { withId } from '../core/help/own-id';
import { Camera } from '../core/model/camera';
import { GroupSwitch, HomeRooms, OtherDevice } from '../core/model/device';
import { afterFrame } from '../core/pages/after-frame';
import { reading } from '../core/pages/reading';
import { onReturn } from '../core/pages/when-online';
import { whileAlive, whileShown } from '../core/pages/while-shown';
import { DataService } from '../core/rest/data.service';
import { MetaService } from '../core/rest/meta.service';
import { LocalService } from '../core/storage/local.service';
import { SupportModals } from '../support/support.modals';
import { groupSwitches } from '../core/homes/group-switches';
import { LiveRoom } from './live-room';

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
  private readonly kept = inject(HomeDevices);
  private readonly local = inject(LocalService);
  private readonly meta = inject(MetaService);
  private readonly support = inject(SupportModals);

  readonly feed = deviceFeed('rooms');
  readonly road = commandRoad(this.feed);

  /** Decides the layout; commands go by the status of their own moment. */
  readonly online = computed(() => this.local.getInternetStatus() !== 'offline');
  readonly list = reading<HomeRooms>(
    (ok, err) => {
      const take = (answer: HomeRooms, origin?: 'server') => {
        // Even a home without rooms is one record: the cache never saw this one.
        if (!origin && !answer.length) err();
        // What is shown already is newer than the cache.
        else if (origin || !this.list.value()) ok(answer, origin);
      };
      this.ds.getRooms(this.home!, take, err);
    },
    (answer, origin, askedMs) => this.take(answer, origin ? askedMs : 0),
  );
  readonly rooms = signal<readonly LiveRoom[]>([]);
  /** What group control can switch. */
  readonly groupable = signal<readonly GroupSwitch[]>([]);

  private readonly others = signal<readonly OtherDevice[]>([]);
  /** Cameras added by address. */
  private readonly allCameras = reading<Camera[]>((ok, err) =>
    this.ds.getCameras(this.home!, this.local.getUser()?._id, ok, err),
  );
  /** They follow the rooms, which would push them away. */
  readonly cameras = computed(() =>
    this.list.state() === 'loading' ? [] : withId(this.allCameras.value(), '_id'),
  );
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
      !!this.list.value() &&
      !this.rooms().length &&
      !this.ownScreens().length &&
      !this.switches().length,
  );
  private home?: string | undefined;

  constructor() {
    // Devices come and go on the pages that cover this one.
    whileAlive('REFRESH_DEVICES', this.load);
    // Others may take the user out of the home.
    whileShown('__entered_home', this.load);
    onReturn(this.load);
  }

  readonly load = () => {
    const home = this.local.getCurrentHome();
    if (home !== this.home) this.forget();
    // A page that lay over this one may have changed the records.
    else this.feed.changed();
    this.home = home;
    if (!home) return;
    // Asked first: a tile that came after the rooms' would push the switches down.
    this.allCameras.load();
    this.list.load();
    if (this.online()) this.support.countUnseen();
  };

  gateways = () => this.others().filter(({ device_type = '' }) => device_type in TT_GATEWAYS);

  devicesInfo = () => Object.fromEntries(this.others().map((one) => [one.wd_id, infoOf(one)]));

  /** Follows the positions that their records carry. */
  sort() {
    const position = (room: LiveRoom) => room.record().room_index ?? 0;
    this.rooms.update((rooms) => rooms.toSorted((a, b) => position(a) - position(b)));
  }

  private take(answer: HomeRooms, askedMs = 0) {
    const rooms = withId(answer[0]?.rooms, 'room_id');
    const known = new Map(this.rooms().map((room) => [room.record().room_id, room]));
    const devices = devicesOfRoomsTab(answer);
    this.feed.know(devices, askedMs);
    this.rooms.set(
      rooms.map((record) => {
        const room = known.get(record.room_id);
        room?.record.set(record);
        return room ?? new LiveRoom(record, this.feed);
      }),
    );
    this.sort();
    this.others.set(withId(answer[0]?.other_devices, 'wd_id'));
    // The tiles come first.
    afterFrame(() => void this.goOn(devices));
  }

  private async goOn(devices: KnownDevice[]) {
    // The next tap is likely one on a room, which shows the colours of its switches.
    import('./switches-in-room.page').catch(() => undefined);
    this.meta.getMetaDataFromLocal();
    this.connection.know(devices);
    // After a restart without internet the addresses of the last time are all there is.
    await this.local.updateDomainMap2();
    this.feed.ask();
    const kept = await this.kept.recall(this.home ?? '');
    if (kept) this.groupable.set(groupSwitches(kept));
  }

  private forget() {
    this.list.forget();
    this.allCameras.forget();
    this.rooms.set([]);
    this.others.set([]);
    this.groupable.set([]);
    this.feed.know([]);
  }
}
