import { computed, inject, Service, signal } from '@angular/core';
import { deviceCommands } from '../core/devices/device-commands';
import { screenDevices } from '../core/devices/screen-devices';
import { HomeConnection } from '../core/devices/home-connection';
import {
  devicesOfRoomsTab,
  isHiddenSwitch,
  ListedDevice,
  toRoomsTabReply,
} from '../core/devices/listed-device';
import { filterWithId } from '../core/utils/record-ids';
import { homeRecords } from '../core/homes/home-records';
import { Camera } from '../core/model/camera';
import { HomeRoomsReply, OtherDevice, RoomSummary } from '../core/model/device';
import { Err } from '../core/model/http-error';
import { afterFrame } from '../core/pages/after-frame';
import { cloudData } from '../core/pages/cloud-data';
import { onRefreshDue } from '../core/pages/refresh';
import { onAppEvent, onAppEventWhileShown } from '../core/pages/on-app-event';
import { DataService } from '../core/rest/data.service';
import { MetaService } from '../core/rest/meta.service';
import { LocalService } from '../core/storage/local.service';
import { NotificationsModals } from '../notifications/notifications.modals';
import { groupSwitches } from '../core/homes/group-switches';
import { LiveRoom } from './live-room';
import { devicePageOf } from './device-pages';

/** The rooms of the home in use and its devices outside rooms. */
@Service({ autoProvided: false })
export class RoomsState {
  private readonly connection = inject(HomeConnection);
  private readonly ds = inject(DataService);
  private readonly local = inject(LocalService);
  private readonly meta = inject(MetaService);
  private readonly notifications = inject(NotificationsModals);
  /** The dashboard has just read them. */
  private readonly records = homeRecords(['devices'], 60_000);

  readonly screenDevices = screenDevices('rooms');
  readonly commands = deviceCommands(this.screenDevices);

  /** Decides the layout; commands go by the status of their own moment. */
  readonly isOnline = computed(() => this.local.getInternetStatus() !== 'offline');
  readonly roomList = cloudData<HomeRoomsReply>(
    (ok, err) => {
      const onError: Err = (failure) => {
        if (this.roomList.value()) return err(failure);
        // The other screens may know what the home holds.
        return void this.records
          .loadKnownDevices()
          .then((known) => (known ? ok(toRoomsTabReply(known)) : err(failure)));
      };
      const onAnswer = (answer: HomeRoomsReply, origin?: 'server') => {
        // Even a home without rooms is one record: the cache never saw this one.
        if (!origin && !answer.length) onError();
        // What is shown already is newer than the cache.
        else if (origin || !this.roomList.value()) ok(answer, origin);
      };
      this.ds.background.getRooms(this.homeId!, onAnswer, onError);
    },
    (answer, origin, askedMs) => this.showRooms(answer, origin ? askedMs : 0),
  );
  readonly rooms = signal<readonly LiveRoom[]>([]);
  /** What group control can switch. */
  readonly groupableSwitches = computed(() => groupSwitches(this.records.devices.value() ?? {}));

  private readonly otherDevices = signal<readonly OtherDevice[]>([]);
  /** Cameras added by address. */
  private readonly cameraList = cloudData<Camera[]>((ok, err) =>
    this.ds.background.getCameras(this.homeId!, this.local.getUser()?._id, ok, err),
  );
  /** They follow the rooms, which would push them away. */
  readonly cameras = computed(() =>
    this.roomList.status() === 'loading' ? [] : filterWithId(this.cameraList.value(), '_id'),
  );
  readonly devicesWithPage = computed(() =>
    this.otherDevices().filter((device) => {
      const kind = devicePageOf(device);
      // A motor's screen opens only with the cloud.
      return kind && (kind !== 'motor' || this.isOnline());
    }),
  );
  readonly switches = computed(() =>
    this.otherDevices()
      .filter((device) => !devicePageOf(device))
      .flatMap(({ wd_id }) => this.screenDevices.find(wd_id) ?? [])
      .flatMap((device) =>
        device
          .listed()
          .switches.filter((record) => record.name && !isHiddenSwitch(record))
          .map(({ switch_no }) => device.switchAt(Number(switch_no))),
      ),
  );
  readonly isEmpty = computed(
    () =>
      !!this.roomList.value() &&
      !this.rooms().length &&
      !this.devicesWithPage().length &&
      !this.switches().length,
  );
  private homeId?: string | undefined;

  constructor() {
    // Devices come and go on the pages that cover this one.
    onAppEvent('REFRESH_DEVICES', this.load);
    // Others may take the user out of the home.
    onAppEventWhileShown('__entered_home', this.load);
    onRefreshDue(this.load);
  }

  readonly load = () => {
    const homeId = this.local.getCurrentHome();
    if (homeId !== this.homeId) this.reset();
    this.homeId = homeId;
    if (!homeId) return;
    // Asked first: a tile that came after the rooms' would push the switches down.
    this.cameraList.load();
    this.roomList.load();
    if (this.isOnline()) this.notifications.countUnseen();
  };

  /** The user gave them these positions, whether or not the cloud has them. */
  applyOrder(reordered: readonly RoomSummary[]) {
    const indexes = new Map(reordered.map(({ room_id, room_index = 0 }) => [room_id, room_index]));
    for (const { record } of this.rooms()) {
      const room_index = indexes.get(record().room_id);
      if (room_index !== undefined) record.update((known) => ({ ...known, room_index }));
    }
    this.sortRooms();
  }

  private sortRooms() {
    const position = (room: LiveRoom) => room.record().room_index ?? 0;
    this.rooms.update((rooms) => rooms.toSorted((a, b) => position(a) - position(b)));
  }

  private showRooms(answer: HomeRoomsReply, askedMs = 0) {
    const rooms = filterWithId(answer[0]?.rooms, 'room_id');
    const knownRooms = new Map(this.rooms().map((room) => [room.record().room_id, room]));
    const devices = devicesOfRoomsTab(answer);
    this.screenDevices.set(devices, askedMs);
    this.rooms.set(
      rooms.map((record) => {
        const room = knownRooms.get(record.room_id);
        room?.record.set(record);
        return room ?? new LiveRoom(record, this.screenDevices);
      }),
    );
    this.sortRooms();
    this.otherDevices.set(filterWithId(answer[0]?.other_devices, 'wd_id'));
    // The tiles come first.
    afterFrame(() => void this.prepareDevices(devices));
  }

  private async prepareDevices(devices: ListedDevice[]) {
    // The next tap is likely one on a room, which shows the colours of its switches.
    import('./switches-in-room.page').catch(() => undefined);
    this.meta.getMetaDataFromLocal();
    this.connection.setHomeDevices(devices);
    // After a restart without internet the addresses of the last time are all there is.
    await this.local.updateDomainMap2();
    this.screenDevices.refresh();
  }

  private reset() {
    this.roomList.reset();
    this.cameraList.reset();
    this.rooms.set([]);
    this.otherDevices.set([]);
    this.screenDevices.set([]);
  }
}
