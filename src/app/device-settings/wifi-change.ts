import { computed, effect, inject, linkedSignal, Service, signal, untracked } from '@angular/core';
import { AppConstants } from '../core/brand/app-constants';
import { DeviceMqttService } from '../core/transport/device-mqtt.service';
import { HomeConnection } from '../core/devices/home-connection';
import { devicesOfHome, ListedDevice } from '../core/devices/listed-device';
import { matchConfigReceived, matchOnline, settingSender } from '../core/devices/setting-sender';
import { HomeRecords } from '../core/homes/home-records';
import { getConfigWiFiPass } from '../core/utils/ciphers';
import { DeviceInfo, RoomsDeviceList } from '../core/model/device';
import { onAppEvent } from '../core/pages/on-app-event';
import { DataService } from '../core/rest/data.service';
import { OperationStatus } from '../ui/setup/status-icon';

const confirmationTimeoutMs = 30_000;
const presenceTimeoutMs = 5000;
/** The list from which the change is opened was just read. */
const maxAgeMs = 60_000;

/** Outside platforms look after the network of their devices themselves. */
export const canChangeWifi = ({
  connectivity_type,
  dev_type = '',
  third_party_device_type,
}: Partial<DeviceInfo>) =>
  connectivity_type !== AppConstants.WUBO_DEVICE_CONNECTIVITY_TYPES.GSM &&
  !third_party_device_type &&
  !(dev_type in AppConstants.LOCKS);

/** A device that can be moved to another network. */
export class WifiDevice {
  readonly id: string;
  readonly name: string;
  readonly room: string | undefined;
  readonly encryptKey: string | undefined;
  /** The broker hears it. */
  readonly isOnline = signal(false);
  readonly isSelected = signal(false);
  /** Nothing before it was told of its network. */
  readonly outcome = signal<OperationStatus | undefined>(undefined);

  constructor({ id, name, room, info }: ListedDevice) {
    this.id = id;
    this.name = name;
    this.room = room?.name;
    this.encryptKey = info.encryptKey;
  }
}

/** Moves devices of a home to another Wi-Fi, while they are still connected to the old one. */
@Service({ autoProvided: false })
export class WifiChange {
  private readonly connection = inject(HomeConnection);
  private readonly ds = inject(DataService);
  private readonly mqtt = inject(DeviceMqttService);
  private readonly records = inject(HomeRecords);
  private readonly homeId = this.records.home();
  private readonly sendSetting = settingSender();
  private config: unknown;
  /** The user sees the choice: from now on it is his. */
  private isSelectionFixed = false;

  readonly deviceList = this.records.devices;
  /** In the order of the cloud's list; one that is listed again keeps what was chosen for it. */
  readonly devices = linkedSignal<RoomsDeviceList | undefined, readonly WifiDevice[]>({
    source: this.deviceList.value,
    computation: (list, before) => {
      const known = new Map(before?.value.map((device) => [device.id, device]));
      const movable = list ? devicesOfHome(list).filter(({ info }) => canChangeWifi(info)) : [];
      return movable.map((device) => known.get(device.id) ?? new WifiDevice(device));
    },
  }).asReadonly();
  readonly selected = computed(() => this.devices().filter((device) => device.isSelected()));
  /** Those that were told of their new network. */
  readonly started = computed(() => this.devices().filter(({ outcome }) => outcome()));
  readonly succeeded = computed(() => this.started().filter(({ outcome }) => outcome() === 'done'));

  constructor() {
    this.connection.open();
    onAppEvent('_mqt', (message) => {
      const device = this.devices().find(({ id }) => id === message.device_id);
      if (!device) return;
      this.updateOnline(device);
      // Whatever went wrong before: it has the network now.
      if (matchConfigReceived(message) && device.outcome() === 'failed') device.outcome.set('done');
    });
    effect(() => {
      const list = this.deviceList.value();
      if (list) this.connection.subscribeDevices(devicesOfHome(list));
      const devices = this.devices();
      untracked(() => devices.forEach((device) => this.updateOnline(device)));
    });
    this.records.refresh(['devices'], maxAgeMs);
  }

  /** Whoever turns up before the choice is seen is chosen for the user. */
  private updateOnline(device: WifiDevice) {
    device.isOnline.set(this.mqtt.whatsMyStatus(device.id));
    if (!this.isSelectionFixed) device.isSelected.set(device.isOnline());
  }

  fixSelection() {
    this.isSelectionFixed = true;
  }

  /** Asks a device that was away how it is, and chooses it when it answers. */
  async checkPresence(device: WifiDevice): Promise<boolean> {
    const { end } = await this.sendSetting({
      device: device.id,
      confirmation: matchOnline,
      timeoutMs: presenceTimeoutMs,
      send: (ok) => {
        this.mqtt.unsafePublish(device.id, device.encryptKey, null, false, true);
        ok({});
      },
    });
    const isOnline = end === 'confirmed';
    if (isOnline) device.isSelected.set(true);
    return isOnline;
  }

  /** Tells all chosen devices of the network at once. */
  start(ssid: string, password: string) {
    this.config = { wifi: [{ ssid, pass: getConfigWiFiPass(password) }] };
    for (const device of this.selected()) void this.configure(device);
  }

  async configure(device: WifiDevice) {
    device.outcome.set('busy');
    const body = { home_id: this.homeId, device_id: device.id, config: this.config };
    const { end } = await this.sendSetting({
      device: device.id,
      confirmation: matchConfigReceived,
      timeoutMs: confirmationTimeoutMs,
      send: (ok, err) => this.ds.postSendSensorConfig(body, ok, err),
    });
    device.outcome.set(end === 'confirmed' ? 'done' : 'failed');
  }
}
