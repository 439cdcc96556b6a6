import { effect, inject, Service, untracked } from '@angular/core';
import { EventsService } from '../events.service';
import { roomEntries } from '../homes/home-index';
import { HomeRecords } from '../homes/home-records';
import { RoomsDeviceList, UserDevice } from '../model/device';
import { DeviceMessage } from '../model/device-message';
import { LocalService } from '../storage/local.service';
import { DeviceMqttService } from '../transport/device-mqtt.service';
import { LanDeviceState } from '../transport/local-comm.service';
import { DeviceProbe } from './device-probe';
import { devicesOfHome, ListedDevice } from './listed-device';
import { LiveDevice } from './live-device';

/** Devices that go together are looked for together. */
const togetherMs = 300;

/**
 * Each device once, for whoever shows or commands it: it hears what the device says at all times, and
 * takes over what becomes known of it, whichever list of the cloud tells.
 */
@Service()
export class LiveDevices {
  private readonly events = inject(EventsService);
  private readonly local = inject(LocalService);
  private readonly mqtt = inject(DeviceMqttService);
  private readonly probe = inject(DeviceProbe);
  private readonly byId = new Map<string, LiveDevice>();
  /** The home's records as they were taken last. */
  private appliedRecords = new Set<UserDevice>();
  private doubt?: ReturnType<typeof setTimeout>;

  constructor() {
    const { events } = this;
    events.subscribe('_mqt', this.onMessage);
    // Nothing of it reaches whoever signs in next.
    events.subscribe('signed-in', () => this.byId.clear());
    const records = inject(HomeRecords);
    effect(() => {
      const list = records.devices.value();
      if (list) untracked(() => this.applyRecords(list, records.asOfMs.devices));
    });
  }

  find = (id: string): LiveDevice | undefined => this.byId.get(id);

  /** Takes what a list of the cloud tells of a device; a list from the cache has no `askedMs`. */
  updateFromList(about: ListedDevice, askedMs = 0): LiveDevice {
    const device = this.addOrUpdate(about, askedMs);
    // What it said itself outlives the list unless the connection broke since.
    device.dropStatesBefore(Math.min(askedMs, this.mqtt.connectedSinceMs));
    return device;
  }

  private addOrUpdate(about: ListedDevice, askedMs: number): LiveDevice {
    const known = this.byId.get(about.id);
    if (known) {
      known.updateFromList(about, askedMs);
      return known;
    }
    const device = new LiveDevice(about, askedMs);
    this.byId.set(about.id, device);
    const said = this.mqtt.lastMessage(about.id);
    if (said) device.onMessage(said);
    return device;
  }

  /** Has a device tell its state on the home network; resolves when it has, or is not there. */
  refreshViaLan = (device: LiveDevice) =>
    this.applyLanAnswer(device, this.probe.getState(device.id, device.listed().info));

  /** As `askAtHome`, then also at a newer address that the cloud knows; either may take `limitMs`. */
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
    const before = device.isOnlineViaBroker();
    device.onMessage(message);
    // The broker hears it no more: does the home network?
    if (before && !device.isOnlineViaBroker() && device.isOnlineViaLan())
      void this.refreshViaLan(device).then(() => this.checkIfDeleted(device));
  };

  /** Who is at home, but not with the broker, may have been deleted there: the cloud's lists tell. */
  private checkIfDeleted({ isOnlineViaLan, isOnlineViaBroker }: LiveDevice) {
    if (!isOnlineViaLan() || isOnlineViaBroker() || this.local.getInternetStatus() !== 'online')
      return;
    clearTimeout(this.doubt);
    const look = () => this.events.publish('REFRESH_DEVICES', {});
    this.doubt = setTimeout(look, togetherMs);
  }

  /** Takes over what is new in the home's records. */
  private applyRecords(list: RoomsDeviceList, asOfMs: number) {
    const records = roomEntries(list).flatMap(({ devices }) => devices);
    const isNew = (record: UserDevice) => !this.appliedRecords.has(record);
    const changed = new Set(records.filter(isNew).map(({ wd_id }) => wd_id));
    this.appliedRecords = new Set(records);
    if (!changed.size) return;
    for (const about of devicesOfHome(list))
      if (changed.has(about.id)) this.addOrUpdate(about, asOfMs);
  }
}
