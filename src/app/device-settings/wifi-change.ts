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
/** The page that opens this modal has just loaded the list. */
const maxAgeMs = 60_000;

/** GSM devices and locks have no Wi-Fi, and other vendors manage the network of their devices. */
export const canChangeWifi = ({
  connectivity_type,
  dev_type = '',
  third_party_device_type,
}: Partial<DeviceInfo>) =>
  connectivity_type !== AppConstants.WUBO_DEVICE_CONNECTIVITY_TYPES.GSM &&
  !third_party_device_type &&
  !(dev_type in AppConstants.LOCKS);

/** A device that can be moved to another Wi-Fi. */
export class WifiDevice {
  readonly id: string;
  readonly name: string;
  readonly room: string | undefined;
  readonly encryptKey: string | undefined;
  /** Whether the device is connected to the broker. */
  readonly isOnline = signal(false);
  readonly isSelected = signal(false);
  /** Undefined until the new network was sent to the device. */
  readonly outcome = signal<OperationStatus | undefined>(undefined);

  constructor({ id, name, room, info }: ListedDevice) {
    this.id = id;
    this.name = name;
    this.room = room?.name;
    this.encryptKey = info.encryptKey;
  }
}

/** Moves devices of a home to another Wi-Fi while they are still connected to the old one. */
@Service({ autoProvided: false })
export class WifiChange {
  private readonly connection = inject(HomeConnection);
  private readonly ds = inject(DataService);
  private readonly mqtt = inject(DeviceMqttService);
  private readonly records = inject(HomeRecords);
  private readonly homeId = this.records.home();
  private readonly sendSetting = settingSender();
  private config: unknown;
  /** From now on only the user changes the selection. */
  private isSelectionFixed = false;

  readonly deviceList = this.records.devices;
  /** In the cloud's order. A device keeps its selection and outcome when the list is reloaded. */
  readonly devices = linkedSignal<RoomsDeviceList | undefined, readonly WifiDevice[]>({
    source: this.deviceList.value,
    computation: (list, before) => {
      const knownDevices = new Map(before?.value.map((device) => [device.id, device]));
      const movable = list ? devicesOfHome(list).filter(({ info }) => canChangeWifi(info)) : [];
      return movable.map((device) => knownDevices.get(device.id) ?? new WifiDevice(device));
    },
  }).asReadonly();
  readonly selected = computed(() => this.devices().filter((device) => device.isSelected()));
  /** The devices to which the new network was sent. */
  readonly started = computed(() => this.devices().filter(({ outcome }) => outcome()));
  readonly succeeded = computed(() => this.started().filter(({ outcome }) => outcome() === 'done'));

  constructor() {
    this.connection.open();
    onAppEvent('_mqt', (message) => {
      const device = this.devices().find(({ id }) => id === message.device_id);
      if (!device) return;
      this.updateOnline(device);
      // A late confirmation still counts: the device has the new network.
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

  /** Preselects devices that come online before the list is shown. */
  private updateOnline(device: WifiDevice) {
    device.isOnline.set(this.mqtt.whatsMyStatus(device.id));
    if (!this.isSelectionFixed) device.isSelected.set(device.isOnline());
  }

  fixSelection() {
    this.isSelectionFixed = true;
  }

  /** Asks an offline device to report, and selects it if it does. */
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

  /** Sends the new network to all selected devices. */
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
