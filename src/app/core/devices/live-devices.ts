import { effect, inject, Service, untracked } from '@angular/core';
import { EventsService } from '../events.service';
import { roomEntries } from '../homes/home-index';
import { HomeRecords } from '../homes/home-records';
import { RoomsDeviceList, UserDevice } from '../model/device';
import { DeviceMessage } from '../model/device-message';
import { LocalService } from '../storage/local.service';
import { DeviceMqttService } from '../transport/device-mqtt.service';
import { LanDeviceState } from '../transport/local-comm.service';
import { BrokerOutage } from './broker-outage';
import { DeviceProbe } from './device-probe';
import { devicesOfHome, ListedDevice } from './listed-device';
import { LiveDevice } from './live-device';

/** Devices often disappear together: one refresh is enough for them. */
const debounceMs = 300;

/**
 * Holds one `LiveDevice` for each device, and keeps them up to date with the broker's messages and all
 * lists of the cloud.
 */
@Service()
export class LiveDevices {
  private readonly brokerOutage = inject(BrokerOutage);
  private readonly events = inject(EventsService);
  private readonly local = inject(LocalService);
  private readonly mqtt = inject(DeviceMqttService);
  private readonly probe = inject(DeviceProbe);
  private readonly byId = new Map<string, LiveDevice>();
  /** The home's records that have been applied already. */
  private appliedRecords = new Set<UserDevice>();
  private refreshTimer?: ReturnType<typeof setTimeout>;

  constructor() {
    const { events } = this;
    events.subscribe('_mqt', this.onMessage);
    // Another user must not see these devices.
    events.subscribe('signed-in', () => this.byId.clear());
    const records = inject(HomeRecords);
    effect(() => {
      const list = records.devices.value();
      if (list) untracked(() => this.applyRecords(list, records.asOfMs.devices));
    });
  }

  find = (id: string): LiveDevice | undefined => this.byId.get(id);

  /** `askedMs` is when the list was requested; leave it out for a list from the cache. */
  updateFromList(listed: ListedDevice, askedMs = 0): LiveDevice {
    const device = this.addOrUpdate(listed, askedMs);
    // Reported states are newer than the list, unless the connection was interrupted since.
    device.dropStatesBefore(Math.min(askedMs, this.mqtt.connectedSinceMs));
    return device;
  }

  private addOrUpdate(listed: ListedDevice, askedMs: number): LiveDevice {
    const existing = this.byId.get(listed.id);
    if (existing) {
      existing.updateFromList(listed, askedMs);
      return existing;
    }
    const device = new LiveDevice(listed, askedMs);
    this.byId.set(listed.id, device);
    const lastMessage = this.mqtt.lastMessage(listed.id);
    if (lastMessage) device.onMessage(lastMessage);
    return device;
  }

  /** Requests the state on the LAN; resolves when the device has answered or the request has failed. */
  refreshViaLan = (device: LiveDevice) =>
    this.applyLanAnswer(device, this.probe.getState(device.id, device.listed().info));

  /** As `refreshViaLan`, and tries again when the cloud knows a newer address. */
  findOnLan = (device: LiveDevice, timeoutMs: number) =>
    this.applyLanAnswer(device, this.probe.findState(device.id, device.listed().info, timeoutMs));

  private applyLanAnswer(device: LiveDevice, answer: Promise<LanDeviceState>): Promise<void> {
    const askedMs = performance.now();
    return answer.then(
      (state) => device.onLanAnswer(state, askedMs),
      () => device.onLanFailure(askedMs),
    );
  }

  private readonly onMessage = (message: DeviceMessage) => {
    const device = this.byId.get(message.device_id ?? '');
    if (!device) return;
    const wasOnline = device.isOnlineViaBroker();
    device.onMessage(message);
    // It went offline at the broker: it may also have left the LAN.
    if (wasOnline && !device.isOnlineViaBroker() && device.isOnlineViaLan())
      void this.refreshViaLan(device).then(() => this.checkIfDeleted(device));
  };

  /** A device on the LAN that is offline at the broker may have been deleted: the cloud's lists tell. */
  private checkIfDeleted({ isOnlineViaLan, isOnlineViaBroker }: LiveDevice) {
    const isOnline = this.local.getInternetStatus() === 'online';
    if (!isOnlineViaLan() || isOnlineViaBroker() || !isOnline) return;
    clearTimeout(this.refreshTimer);
    const refresh = () => this.events.publish('REFRESH_DEVICES', {});
    this.refreshTimer = setTimeout(refresh, debounceMs);
  }

  /** Applies only the records that have changed. */
  private applyRecords(list: RoomsDeviceList, asOfMs: number) {
    const records = roomEntries(list).flatMap(({ devices }) => devices);
    const changedRecords = records.filter((record) => !this.appliedRecords.has(record));
    const changedIds = new Set(changedRecords.map(({ wd_id }) => wd_id));
    this.appliedRecords = new Set(records);
    if (!changedIds.size) return;
    for (const listed of devicesOfHome(list))
      if (changedIds.has(listed.id)) this.addOrUpdate(listed, asOfMs);
    // After an edit on this phone only some records are new, and their states are old.
    const isLoaded = asOfMs > 0 && changedRecords.length === records.length;
    if (!isLoaded || !this.brokerOutage.isActive()) return;
    for (const { wd_id, is_online = false } of records)
      this.find(wd_id)?.onCloudState(is_online, asOfMs);
  }
}
