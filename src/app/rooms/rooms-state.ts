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
import { AppConstants } from '../core/brand/app-constants';
import { LiveDevice } from '../core/devices/live-device';
import { hasSensors } from '../core/devices/sensors';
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
import { findGroupableSwitches } from '../core/homes/groupable-switches';
import { LiveRoom } from './live-room';
import { devicePageOf } from './device-pages';

const { CURTAINS, THERMOSTATS } = AppConstants;
const isControl = ({ listed }: LiveDevice) =>
  (listed().info.device_Type?.identifier ?? '') in { ...CURTAINS, ...THERMOSTATS };

/** The rooms of the current home and its devices without a room. */
@Service({ autoProvided: false })
export class RoomsState {
  private readonly connection = inject(HomeConnection);
  private readonly ds = inject(DataService);
  private readonly local = inject(LocalService);
  private readonly meta = inject(MetaService);
  private readonly notifications = inject(NotificationsModals);
  /** The dashboard has just loaded them. */
  private readonly records = homeRecords(['devices'], 60_000);

  readonly screenDevices = screenDevices('rooms');
  readonly commands = deviceCommands(this.screenDevices);

  /** Decides the layout; commands check the connection themselves. */
  readonly isOnline = computed(() => this.local.getInternetStatus() !== 'offline');
  readonly roomList = cloudData<HomeRoomsReply>(
    (ok, err) => {
      const onError: Err = (failure) => {
        if (this.roomList.value()) return err(failure);
        // Another screen may have loaded the home's devices.
        return void this.records
          .loadKnownDevices()
          .then((devices) => (devices ? ok(toRoomsTabReply(devices)) : err(failure)));
      };
      const onAnswer = (answer: HomeRoomsReply, origin?: 'server') => {
        // Even a home without rooms is one record, so an empty answer means that nothing is cached.
        if (!origin && !answer.length) onError();
        // What is already shown is newer than the cache.
        else if (origin || !this.roomList.value()) ok(answer, origin);
      };
      this.ds.background.getRooms(this.homeId!, onAnswer, onError);
    },
    (answer, origin, askedMs) => this.showRooms(answer, origin ? askedMs : 0),
  );
  readonly rooms = signal<readonly LiveRoom[]>([]);
  /** Switches that can be controlled as a group. */
  readonly groupableSwitches = computed(() =>
    findGroupableSwitches(this.records.devices.value() ?? {}),
  );

  private readonly otherDevices = signal<readonly OtherDevice[]>([]);
  /** Cameras added by their network address. */
  private readonly cameraList = cloudData<Camera[]>((ok, err) =>
    this.ds.background.getCameras(this.homeId!, this.local.getUser()?._id, ok, err),
  );
  /** Shown after the rooms, which would otherwise push them down. */
  readonly cameras = computed(() =>
    this.roomList.status() === 'loading' ? [] : filterWithId(this.cameraList.value(), '_id'),
  );
  readonly devicesWithPage = computed(() =>
    this.otherDevices().filter((device) => {
      const kind = devicePageOf(device);
      // The page of a motor needs the cloud.
      return kind && (kind !== 'motor' || this.isOnline());
    }),
  );
  /** The devices without a room that have no page of their own. */
  private readonly roomless = computed(() =>
    this.otherDevices()
      .filter((device) => !devicePageOf(device))
      .flatMap(({ wd_id }) => this.screenDevices.find(wd_id) ?? []),
  );
  /** Curtains and thermostats. */
  readonly controls = computed(() => this.roomless().filter(isControl));
  /** Devices that only measure. */
  readonly sensorHubs = computed(() =>
    this.roomless().filter((device) => {
      const { switches, info } = device.listed();
      const isSensor = hasSensors(info.device_Type?.sensors_capability);
      return isSensor && !switches.length && !isControl(device);
    }),
  );
  readonly switches = computed(() =>
    this.roomless().flatMap((device) =>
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
      !this.controls().length &&
      !this.sensorHubs().length &&
      !this.switches().length,
  );
  private homeId?: string | undefined;

  constructor() {
    // Devices are added and removed on pages above this one.
    onAppEvent('REFRESH_DEVICES', this.load);
    // The user may have been removed from the home.
    onAppEventWhileShown('__entered_home', this.load);
    onRefreshDue(() => {
      this.load();
      // Otherwise they are refreshed when the list has arrived.
      if (!this.isOnline()) this.screenDevices.refresh();
    });
  }

  readonly load = () => {
    const homeId = this.local.getCurrentHome();
    if (homeId !== this.homeId) this.reset();
    this.homeId = homeId;
    if (!homeId) return;
    // Loaded first, as tiles that come after the rooms would push the switches down.
    this.cameraList.load();
    this.roomList.load();
    if (this.isOnline()) this.notifications.countUnseen();
  };

  /** Applies the order chosen by the user, whether or not the cloud has saved it. */
  applyOrder(reordered: readonly RoomSummary[]) {
    const indexes = new Map(reordered.map(({ room_id, room_index = 0 }) => [room_id, room_index]));
    for (const { record } of this.rooms()) {
      const room_index = indexes.get(record().room_id);
      if (room_index !== undefined) record.update((previous) => ({ ...previous, room_index }));
    }
    this.sortRooms();
  }

  private sortRooms() {
    const position = (room: LiveRoom) => room.record().room_index ?? 0;
    this.rooms.update((rooms) => rooms.toSorted((a, b) => position(a) - position(b)));
  }

  private showRooms(answer: HomeRoomsReply, asOfMs = 0) {
    const rooms = filterWithId(answer[0]?.rooms, 'room_id');
    const knownRooms = new Map(this.rooms().map((room) => [room.record().room_id, room]));
    const devices = devicesOfRoomsTab(answer);
    this.screenDevices.set(devices, asOfMs);
    this.rooms.set(
      rooms.map((record) => {
        const room = knownRooms.get(record.room_id);
        room?.record.set(record);
        return room ?? new LiveRoom(record, this.screenDevices);
      }),
    );
    this.sortRooms();
    this.otherDevices.set(filterWithId(answer[0]?.other_devices, 'wd_id'));
    // Renders the tiles first.
    afterFrame(() => void this.prepareDevices(devices));
  }

  private async prepareDevices(devices: ListedDevice[]) {
    // Preloads the room page, which is probably next and shows the switches' colours.
    import('./switches-in-room.page').catch(() => undefined);
    this.meta.getMetaDataFromLocal();
    this.connection.setHomeDevices(devices);
    // After a restart without internet only the stored LAN addresses are available.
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
