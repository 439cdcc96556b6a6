import { randomUUID } from 'node:crypto';
import { Clock } from './clock.ts';
import { meter, showPower } from './devices/energy.ts';
import { answerTopic, messageOf } from './devices/message.ts';
import { remember } from './devices/sensors.ts';
import { turn } from './devices/switch.ts';
import { seededWorld } from './seed.ts';
import { notificationTypes } from './tables/support.ts';
import { unboxed } from './world.ts';
import type { Device, Notification, SwitchAppliance, World } from './world.ts';

/** How the next cloud requests for a path go wrong. */
export interface Fault {
  path: string;
  method?: string;
  status?: number;
  body?: unknown;
  delayMs?: number;
  hang?: boolean;
  lost?: boolean;
  times?: number;
}

export interface Answer {
  status: number;
  record: unknown;
}

export interface Entry {
  n: number;
  at: number;
  to: 'cloud' | 'broker' | 'device' | 'phone';
  [what: string]: unknown;
}

/** What a sensor has newly felt or, for the sensor "switch", what became of the output `no`. */
export interface Change {
  device: Device;
  sensor: string;
  no: number;
  value: number;
  before: number | undefined;
}

/** What a text says as JSON; undefined when it is none. */
export function jsonIn(text: string): unknown {
  try {
    return JSON.parse(text);
  } catch {
    return undefined;
  }
}

/** One platform with its world, its time and its faults; several can run in one process. */
export class Platform {
  readonly clock = new Clock();
  readonly log: Entry[] = [];
  readonly power = { cloud: true, broker: true };
  /** What the devices' two roads do when the world is a new one. */
  readonly whenReset: (() => unknown)[] = [];
  readonly whenChanged: ((change: Change) => void)[] = [];
  world: World = seededWorld(this.clock.now());
  faults: Fault[] = [];
  /** Set by the broker. */
  publish: (topic: string, payload: string, retain?: boolean) => void = () => undefined;
  /** Asks a device over Wi-Fi; set by the home network. */
  ask: (device: Device, method: string, path: string, body: string) => Answer = () => ({
    status: 404,
    record: {},
  });

  /** Writes down what the application sent; what is known only later goes into the entry that this returns. */
  note(to: Entry['to'], what: Record<string, unknown>): Entry {
    const entry = { n: this.log.length + 1, at: this.clock.now(), to, ...what };
    this.log.push(entry);
    return entry;
  }

  async reset(size?: number, boxed?: number) {
    this.clock.reset();
    this.faults = [];
    Object.assign(this.power, { cloud: true, broker: true });
    this.world = seededWorld(this.clock.now(), size, boxed);
    for (const renew of this.whenReset) await renew();
  }

  /** The cloud and the broker's listeners reach a device only so. */
  hears = (device: Device) => this.power.broker && device.broker;

  /** Lets a device come to the broker or leave it. */
  connect(device: Device, there: boolean) {
    if (device.broker === there) return;
    device.broker = there;
    this.publish(`WU/${device.wd_id}/status`, there ? '1' : '0', true);
    this.report(device);
  }

  /** Takes devices out of their home: they are then as new. */
  release(which: (device: Device) => boolean) {
    this.world.devices = this.world.devices.map((device) => {
      if (!which(device)) return device;
      this.connect(device, false);
      const { wd_id, device_type, address, phone_number, device_pin } = device;
      const printed = { ...(phone_number && { phone_number }), ...(device_pin && { device_pin }) };
      // A lock of the outside platform obeys its keys until somebody beside it has reset it.
      const { access_point, inside } = device;
      const kept = device.lock_record && inside && { access_point, inside };
      return unboxed({
        wd_id,
        device_type,
        address,
        started: this.clock.now(),
        ...printed,
        ...kept,
      });
    });
  }

  /** Publishes something as the device's answer, by default its state. */
  report(device: Device, record: unknown = device.state) {
    if (!this.hears(device)) return;
    showPower(device);
    this.publish(answerTopic(device), messageOf(device, record));
    this.feel(device);
  }

  /** Takes note of what a device's sensors read now. */
  feel(device: Device) {
    for (const news of remember(device, this.clock.now())) this.change({ device, no: 0, ...news });
  }

  private change = (change: Change) => this.whenChanged.forEach((hear) => hear(change));

  /** Lets a device tell of something that happened to it. */
  tell(device: Device, name: string, val = '1', more = {}) {
    this.report(device, { ev: { name, val, ...more } });
  }

  /** Lets a device act and tell of it, whoever asked; false when `work` says that it cannot do such a thing. */
  act(device: Device, username: string, work: () => unknown): boolean {
    const now = this.clock.now();
    const before = [...(device.state.switch?.relays ?? [])];
    meter(device, now);
    if (work() === false) return false;
    device.switch_appliances.forEach((output, at) => {
      const on = device.state.switch?.relays[at] ? 1 : 0;
      if (on === before[at]) return;
      output.history.push({ event_type: on, timestamp: now, username });
      if (on) this.turnOffLater(device, output);
      this.change({
        device,
        sensor: 'switch',
        no: output.switch_no,
        value: on,
        before: before[at],
      });
    });
    this.report(device);
    return true;
  }

  /** Tells a user something, unless he has switched such notifications off. */
  notify(user: string, type: string, data: Notification['data']) {
    const to = this.world.users.find(({ _id }) => _id === user);
    const isChosen = notificationTypes.some(({ value }) => value === type);
    if (!to?.show_notifications || (isChosen && !to.notification_pref.includes(type))) return;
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

  /** Turns an output off once it was on for as long as its timer allows, unless it was switched meanwhile. */
  turnOffLater(device: Device, output: SwitchAppliance) {
    if (!output.autooff_status) return;
    const since = output.history.at(-1);
    const minutes = output.autooff_time;
    this.clock.at(this.clock.now() + minutes * 60_000, () => {
      const same = output.autooff_status && output.autooff_time === minutes;
      if (!same || output.history.at(-1) !== since) return;
      this.act(device, 'Timer', () => turn(device, output.switch_no, false));
    });
  }
}
