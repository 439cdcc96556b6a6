import { randomUUID } from 'node:crypto';
import { Clock } from './clock.ts';
import { updateEnergy, updatePower } from './devices/energy.ts';
import { getReportTopic, encodeReport } from './devices/messages.ts';
import { addNewReadings } from './devices/sensors.ts';
import { setSwitch } from './devices/switch.ts';
import { createSeedWorld } from './seed.ts';
import { notificationTypes } from './tables/support.ts';
import { factoryNewDevice } from './world.ts';
import type { Device, Notification, SwitchAppliance, World } from './world.ts';

/** What goes wrong with the next cloud requests for a path. */
export interface Fault {
  path: string;
  method?: string;
  status?: number;
  body?: unknown;
  delayMs?: number;
  /** The request waits this long inside the cloud and is executed then, even if its sender has given up. */
  holdMs?: number;
  hang?: boolean;
  lost?: boolean;
  times?: number;
}

export interface DeviceResponse {
  status: number;
  record: unknown;
}

export interface LogEntry {
  n: number;
  at: number;
  to: 'cloud' | 'broker' | 'device' | 'phone';
  [what: string]: unknown;
}

/** A new sensor reading, or with sensor "switch" a new state of output `switchNo`. */
export interface DeviceChange {
  device: Device;
  sensor: string;
  switchNo: number;
  value: number;
  before: number | undefined;
}

/** Returns undefined for invalid JSON. */
export function parseJson(text: string): unknown {
  try {
    return JSON.parse(text);
  } catch {
    return undefined;
  }
}

/** The simulator's state: world, clock, faults and log. Several can run in one process. */
export class Platform {
  readonly clock = new Clock();
  readonly log: LogEntry[] = [];
  readonly power = { cloud: true, broker: true };
  /** Called after a reset, when the world is a new one. */
  readonly resetListeners: (() => unknown)[] = [];
  readonly changeListeners: ((change: DeviceChange) => void)[] = [];
  world: World = createSeedWorld(this.clock.now());
  faults: Fault[] = [];
  /** Set by `startBroker`. */
  publish: (topic: string, payload: string, retain?: boolean) => void = () => undefined;
  /** Sends an HTTP request to a device; set by `startLan`. */
  requestDevice: (device: Device, method: string, path: string, body: string) => DeviceResponse =
    () => ({ status: 404, record: {} });

  /**
   * Logs something that the application sent; callers may add fields to the returned entry later.
   */
  addLogEntry(to: LogEntry['to'], details: Record<string, unknown>): LogEntry {
    const entry = { n: this.log.length + 1, at: this.clock.now(), to, ...details };
    this.log.push(entry);
    return entry;
  }

  async reset(deviceCount?: number, newDeviceCount?: number) {
    this.clock.reset();
    this.faults = [];
    Object.assign(this.power, { cloud: true, broker: true });
    this.world = createSeedWorld(this.clock.now(), deviceCount, newDeviceCount);
    for (const listener of this.resetListeners) await listener();
  }

  /** Whether the device is connected to the broker; the cloud reaches it only then. */
  isConnected = (device: Device) => this.power.broker && device.broker;

  /** Connects a device to the broker or disconnects it. */
  setConnected(device: Device, isOnline: boolean) {
    if (device.broker === isOnline) return;
    device.broker = isOnline;
    this.publish(`WU/${device.wd_id}/status`, isOnline ? '1' : '0', true);
    this.report(device);
  }

  /** Removes devices from their home and resets them to their factory state. */
  removeFromHome(isRemoved: (device: Device) => boolean) {
    this.world.devices = this.world.devices.map((device) => {
      if (!isRemoved(device)) return device;
      this.setConnected(device, false);
      const { wd_id, device_type, address, phone_number, device_pin } = device;
      const labelData = {
        ...(phone_number && { phone_number }),
        ...(device_pin && { device_pin }),
      };
      // A third-party lock keeps its access data until it is reset by hand.
      const { access_point, inside } = device;
      const keptLockState = device.lock_record && inside && { access_point, inside };
      return factoryNewDevice({
        wd_id,
        device_type,
        address,
        started: this.clock.now(),
        ...labelData,
        ...keptLockState,
      });
    });
  }

  /** Publishes a device's report, by default its state. */
  report(device: Device, record: unknown = device.state) {
    if (!this.isConnected(device)) return;
    updatePower(device);
    this.publish(getReportTopic(device), encodeReport(device, record));
    this.recordReadings(device);
  }

  /** Stores a device's new sensor readings. */
  recordReadings(device: Device) {
    for (const reading of addNewReadings(device, this.clock.now()))
      this.emitChange({ device, switchNo: 0, ...reading });
  }

  private emitChange = (change: DeviceChange) =>
    this.changeListeners.forEach((listener) => listener(change));

  /** Lets a device publish an event. */
  reportEvent(device: Device, name: string, val = '1', more = {}) {
    this.report(device, { ev: { name, val, ...more } });
  }

  /** Runs a command on a device and publishes the new state; false if `command` returns false. */
  runCommand(device: Device, username: string, command: () => unknown): boolean {
    const now = this.clock.now();
    const relaysBefore = [...(device.state.switch?.relays ?? [])];
    updateEnergy(device, now);
    if (command() === false) return false;
    device.switch_appliances.forEach((output, index) => {
      const on = device.state.switch?.relays[index] ? 1 : 0;
      if (on === relaysBefore[index]) return;
      output.history.push({ event_type: on, timestamp: now, username });
      if (on) this.scheduleAutoOff(device, output);
      this.emitChange({
        device,
        sensor: 'switch',
        switchNo: output.switch_no,
        value: on,
        before: relaysBefore[index],
      });
    });
    this.report(device);
    return true;
  }

  /** Adds a notification unless the user has turned this type off. */
  notify(user: string, type: string, data: Notification['data']) {
    const recipient = this.world.users.find(({ _id }) => _id === user);
    const isConfigurable = notificationTypes.some(({ value }) => value === type);
    if (
      !recipient?.show_notifications ||
      (isConfigurable && !recipient.notification_pref.includes(type))
    )
      return;
    this.world.notifications.push({
      _id: randomUUID(),
      user,
      type,
      seen: false,
      action_taken: false,
      display_time: this.clock.now(),
      data,
    });
  }

  /** Adds a notification for every member of a home. */
  notifyHome(id: string, type: string, data: Notification['data']) {
    const home = this.world.homes.find(({ _id }) => _id === id);
    const memberIds = home ? [home.prim_user, ...home.other_users] : [];
    for (const user of memberIds) this.notify(user, type, data);
  }

  /**
   * Turns an output off after its timer's minutes, unless it was switched or the timer changed
   * meanwhile.
   */
  scheduleAutoOff(device: Device, output: SwitchAppliance) {
    if (!output.autooff_status) return;
    const switchedOn = output.history.at(-1);
    const minutes = output.autooff_time;
    this.clock.runAt(this.clock.now() + minutes * 60_000, () => {
      const isTimerUnchanged = output.autooff_status && output.autooff_time === minutes;
      if (!isTimerUnchanged || output.history.at(-1) !== switchedOn) return;
      this.runCommand(device, 'Timer', () => setSwitch(device, output.switch_no, false));
    });
  }
}
