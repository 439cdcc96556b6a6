import { computed, effect, inject, linkedSignal, Service, signal, untracked } from '@angular/core';
import { AppConstants } from '../core/brand/app-constants';
import { DeviceMqttService } from '../core/transport/device-mqtt.service';
import { HomeConnection } from '../core/devices/home-connection';
import { devicesOfHome, ListedDevice } from '../core/devices/known-device';
import { matchConfigReceived, matchOnline, settingSender } from '../core/devices/setting-sender';
import { HomeRecords } from '../core/homes/home-records';
import { getConfigWiFiPass } from '../core/utils/ciphers';
import { DeviceInfo, RoomsDeviceList } from '../core/model/device';
import { onAppEvent } from '../core/pages/on-app-event';
import { DataService } from '../core/rest/data.service';
import { OperationStatus } from '../ui/setup/status-icon';

const confirmationMs = 30_000;
const answerMs = 5000;
/** The list from which the change is opened was just read. */
const freshMs = 60_000;

/** Outside platforms look after the network of their devices themselves. */
export const hasWifi = ({
  connectivity_type,
  dev_type = '',
  third_party_device_type,
}: Partial<DeviceInfo>) =>
  connectivity_type !== AppConstants.WUBO_DEVICE_CONNECTIVITY_TYPES.GSM &&
  !third_party_device_type &&
  !(dev_type in AppConstants.LOCKS);

/** A device that can be moved to another network. */
export class MovableDevice {
  readonly id: string;
  readonly name: string;
  readonly room: string | undefined;
  readonly key: string | undefined;
  /** The broker hears it. */
  readonly isThere = signal(false);
  readonly isChosen = signal(false);
  /** Nothing before it was told of its network. */
  readonly outcome = signal<OperationStatus | undefined>(undefined);

  constructor({ id, name, room, info }: ListedDevice) {
    this.id = id;
    this.name = name;
    this.room = room?.name;
    this.key = info.encryptKey;
  }
}

/** Moves devices of a home to another Wi-Fi, while they are still connected to the old one. */
@Service({ autoProvided: false })
export class WifiChange {
  private readonly connection = inject(HomeConnection);
  private readonly ds = inject(DataService);
  private readonly mqtt = inject(DeviceMqttService);
  private readonly records = inject(HomeRecords);
  private readonly home = this.records.home();
  private readonly send = settingSender();
  private config: unknown;
  /** The user sees the choice: from now on it is his. */
  private isShown = false;

  readonly list = this.records.devices;
  /** In the order of the cloud's list; one that is listed again keeps what was chosen for it. */
  readonly devices = linkedSignal<RoomsDeviceList | undefined, readonly MovableDevice[]>({
    source: this.list.value,
    computation: (list, before) => {
      const known = new Map(before?.value.map((device) => [device.id, device]));
      const movable = list ? devicesOfHome(list).filter(({ info }) => hasWifi(info)) : [];
      return movable.map((device) => known.get(device.id) ?? new MovableDevice(device));
    },
  }).asReadonly();
  readonly chosen = computed(() => this.devices().filter((device) => device.isChosen()));
  /** Those that were told of their new network. */
  readonly asked = computed(() => this.devices().filter(({ outcome }) => outcome()));
  readonly moved = computed(() => this.asked().filter(({ outcome }) => outcome() === 'done'));

  constructor() {
    this.connection.open();
    onAppEvent('_mqt', (message) => {
      const device = this.devices().find(({ id }) => id === message.device_id);
      if (!device) return;
      this.look(device);
      // Whatever went wrong before: it has the network now.
      if (matchConfigReceived(message) && device.outcome() === 'failed') device.outcome.set('done');
    });
    effect(() => {
      const list = this.list.value();
      if (list) this.connection.subscribeDevices(devicesOfHome(list));
      const devices = this.devices();
      untracked(() => devices.forEach((device) => this.look(device)));
    });
    this.records.refresh(['devices'], freshMs);
  }

  /** Whoever turns up before the choice is seen is chosen for the user. */
  private look(device: MovableDevice) {
    device.isThere.set(this.mqtt.whatsMyStatus(device.id));
    if (!this.isShown) device.isChosen.set(device.isThere());
  }

  show() {
    this.isShown = true;
  }

  /** Asks a device that was away how it is, and chooses it when it answers. */
  async ask(device: MovableDevice): Promise<boolean> {
    const { end } = await this.send({
      device: device.id,
      confirmation: matchOnline,
      timeoutMs: answerMs,
      send: (ok) => {
        this.mqtt.unsafePublish(device.id, device.key, null, false, true);
        ok({});
      },
    });
    const isBack = end === 'confirmed';
    if (isBack) device.isChosen.set(true);
    return isBack;
  }

  /** Tells all chosen devices of the network at once. */
  start(ssid: string, password: string) {
    this.config = { wifi: [{ ssid, pass: getConfigWiFiPass(password) }] };
    for (const device of this.chosen()) void this.configure(device);
  }

  async configure(device: MovableDevice) {
    device.outcome.set('busy');
    const body = { home_id: this.home, device_id: device.id, config: this.config };
    const { end } = await this.send({
      device: device.id,
      confirmation: matchConfigReceived,
      timeoutMs: confirmationMs,
      send: (ok, err) => this.ds.postSendSensorConfig(body, ok, err),
    });
    device.outcome.set(end === 'confirmed' ? 'done' : 'failed');
  }
}
