import { inject, Service } from '@angular/core';
import { EventsService } from '../events.service';
import { getMqttPayload } from '../utils/ciphers';
import { SwitchCommand } from '../model/command';
import { DeviceData, DeviceStateMessage } from '../model/device-message';
import { LocalService } from '../storage/local.service';
import { Broker } from './broker-connection';
import { mergeReport, readRecord } from './device-report';
import { Quality } from './mqtt-client';
import { inTurns } from './time-sliced';

const EVENT_CONSTANTS = {
  CONFIGURATION_RECEIVED: 'CFG_RCVD',
  NEW_COMMENT_ON_TICKET: 'COMMENT_ON_TICKET',
  LOCK_OPERATION: 'LOCK_OP',
  LOCK_OFFLINE_KEY_RECEIVED: 'LOCK_PR',
  SMART_CONFIG_SUCCESS: 'SMC_S',
} as const;

/** What a topic template is filled in with. */
export interface TopicNames {
  wd_id?: string;
  home_id?: string;
  user_id?: string;
}

export interface PublishOptions {
  qos: Quality;
  retain: boolean;
}

/** Times count by `performance.now()`: people and networks set the phone's own clock. */
interface HeardDevice {
  /** 1: present; 2: absent; 3: heard although its presence says absent. */
  status?: number;
  lastSeenMs?: number;
  heardMs?: number;
  data: DeviceData;
}

/** How this phone speaks with a device. */
interface Line {
  /** Where the device speaks, beside the topic of its home. */
  topics: Set<string>;
  /** Where it listens, unless it does so where all of its home do. */
  publishTopics?: string[];
  /** Opens its encrypted reports. */
  key?: string;
  /** A screen asked for it: each connection asks again. */
  wanted?: boolean;
}

const freshMs = 10_000;
const repeatAfterMs = 100;

/** Devices through the message broker: hears what they report, keeps it merged and asks them how they are. */
@Service()
export class DeviceMqttService {
  private readonly broker = inject(Broker);
  private readonly events = inject(EventsService);
  private readonly local = inject(LocalService);

  private readonly devices = new Map<string, HeardDevice>();
  private readonly lines = new Map<string, Line>();
  private newTopics: string[] = [];
  private refused = false;
  private startedMs = 0;

  private readonly text = new TextDecoder();
  private readonly ask = inTurns(([topic, options]: [string, PublishOptions]) =>
    this.broker.publish(topic, 'a', options),
  );

  constructor() {
    this.broker.started = () => this.start();
    const hear = inTurns(([topic, payload]: [string, Uint8Array]) =>
      this.hear(topic, this.text.decode(payload)),
    );
    this.broker.heard = (topic, payload) => hear([topic, payload]);
  }

  /** The user name is the home's id. Devices that were subscribed or asked for before are so again. */
  connect(username: string, password: string) {
    if (!this.local.isDemoUser()) this.broker.connect(username, password);
  }

  /** Forgets the devices too: the next connection may be that of another home. */
  disconnect() {
    this.lines.clear();
    this.broker.disconnect();
  }

  /**
   * These are all devices of the home. Others are no longer asked or listened to, which the broker
   * would not allow; false when there were none.
   */
  forgetOthers(deviceIds: string[]): boolean {
    const known = new Set(deviceIds);
    const gone = [...this.lines].filter(([id]) => !known.has(id));
    for (const [id] of gone) {
      this.lines.delete(id);
      this.devices.delete(id);
    }
    const topics = gone.flatMap(([, line]) => [...line.topics]);
    if (topics.length) this.broker.unsubscribe(topics);
    return gone.length > 0;
  }

  mqttClosed(): boolean {
    return !this.local.isDemoUser() && this.broker.state !== 'CONNECTED';
  }

  /** When the connection began that has brought every change since; never while there is none. */
  get connectedMs(): number {
    return this.mqttClosed() ? Infinity : this.startedMs;
  }

  subscribeDevicesForStatus(deviceId: string) {
    this.listen(deviceId, `WU/${deviceId}/status`);
  }

  subscribeMqttExtra(names: TopicNames & { wd_id: string }, template: string) {
    this.listen(names.wd_id, solveWildCards(names, template));
  }

  /** The template may list several topics, separated by commas. */
  savePubTopics(names: TopicNames & { wd_id: string }, template: string) {
    const topics = solveWildCards(names, template).split(',').filter(Boolean);
    this.lineTo(names.wd_id).publishTopics = topics;
  }

  /**
   * Asks a device to report. One that was heard in the last 10 s, or, with `respectStatus`, one that is
   * present, is answered for from memory; `force` asks in any case.
   */
  unsafePublish(
    deviceId: string,
    key?: string | null,
    options?: PublishOptions | null,
    respectStatus = false,
    force = false,
  ): true | undefined {
    if (this.local.isDemoUser()) {
      this.deviceOf(deviceId).status = 1;
      const data = { switch: { relays: [] } };
      this.events.publish('_mqt', { status: 1, data, device_id: deviceId });
      return true;
    }
    const line = this.lineTo(deviceId);
    if (key) line.key = key;
    line.wanted = true;
    const device = this.devices.get(deviceId);
    const agedMs = performance.now() - (device?.lastSeenMs ?? -Infinity);
    const known = agedMs <= freshMs || (respectStatus && device?.status === 1);
    if (known && !force) {
      setTimeout(() => this.announce(deviceId), repeatAfterMs);
      return undefined;
    }
    if (device && agedMs > freshMs) device.data = {};
    this.ping(deviceId, options ?? undefined);
    return undefined;
  }

  whatsMyStatus(deviceId: string): boolean {
    return (this.devices.get(deviceId)?.status ?? 0) % 2 === 1;
  }

  /** What a device said so far, for a screen that did not listen then. */
  lastMessage(deviceId: string): DeviceStateMessage | undefined {
    const { data, status, heardMs } = this.devices.get(deviceId) ?? {};
    return data && { data, device_id: deviceId, status, heardMs };
  }

  /** The cloud accepted the command: its state counts until the device reports. */
  updateSwitch({
    device,
    switch_no,
    switch_state,
  }: Partial<SwitchCommand> & Pick<SwitchCommand, 'device' | 'switch_no'>) {
    const relays = this.devices.get(device)?.data.switch?.relays;
    if (relays && switch_state !== undefined) relays[Number(switch_no) - 1] = switch_state;
  }

  getEventConstants = () => EVENT_CONSTANTS;

  clearLastSeen(deviceId: string) {
    delete this.devices.get(deviceId)?.lastSeenMs;
  }

  /** Subscribes home and user again when the broker had refused them. */
  checkSubscriber() {
    if (this.refused) this.start();
  }

  /** Runs with every connection: listens to everything wanted and only then asks, so that no answer is missed. */
  private start() {
    this.events.publish('broker-connected');
    this.startedMs = performance.now();
    // What was heard before the connection broke may no longer be so.
    for (const device of this.devices.values()) {
      device.data = {};
      delete device.lastSeenMs;
    }
    const lines = [...this.lines];
    const topics = lines.flatMap(([, line]) => [...line.topics]);
    topics.push(`WU/+/${this.local.getCurrentHome()}/ping/get`);
    const user = this.local.getUser()._id;
    if (user) topics.push(`OP/${user}/notification`);
    this.newTopics = [];
    this.broker.subscribe(topics, (refusal) => {
      this.refused = refusal !== null;
      // The home may have lost some meanwhile.
      for (const [deviceId] of lines) if (this.lines.get(deviceId)?.wanted) this.ping(deviceId);
    });
  }

  /** Subscriptions made in one go travel together. */
  private listen(deviceId: string, topic: string) {
    const { topics } = this.lineTo(deviceId);
    if (!topic || topics.has(topic) || this.local.isDemoUser()) return;
    topics.add(topic);
    if (this.broker.state !== 'CONNECTED') return;
    if (!this.newTopics.length) {
      queueMicrotask(() => {
        if (this.newTopics.length) this.broker.subscribe(this.newTopics);
        this.newTopics = [];
      });
    }
    this.newTopics.push(topic);
  }

  /** Without a connection the next start asks. */
  private ping(deviceId: string, options: PublishOptions = { qos: 1, retain: false }) {
    if (this.broker.state !== 'CONNECTED') return;
    const own = this.lines.get(deviceId)?.publishTopics;
    const topics = own?.length ? own : [`WU/${deviceId}/${this.local.getCurrentHome()}/ping/set`];
    for (const topic of topics) this.ask([topic, options]);
  }

  private hear(topic: string, text: string) {
    const [root, deviceId = '', ...rest] = topic.split('/');
    if (root === 'OP') {
      const message = readRecord(text);
      // Only a device speaks for itself.
      if (message) this.events.publish('_mqt', { ...message, device_id: undefined });
      return;
    }
    if (rest.join() !== 'status') this.takeReport(deviceId, text);
    else if (text) this.deviceOf(deviceId).status = text === '1' ? 1 : 2;
    this.announce(deviceId);
  }

  private takeReport(deviceId: string, text: string) {
    const report = this.decrypted(deviceId, readRecord(text));
    if (!report) return;
    const device = this.deviceOf(deviceId);
    const event = mergeReport(device.data, report);
    if (event) {
      this.events.publish('_mqt', { ev: event, status: device.status, device_id: deviceId });
      return;
    }
    if (device.status !== 1) device.status = 3;
    device.lastSeenMs = device.heardMs = performance.now();
  }

  private decrypted(deviceId: string, report?: Record<string, unknown>) {
    const key = this.lines.get(deviceId)?.key;
    if (!key || typeof report?.payload !== 'string' || typeof report.meta !== 'string')
      return report;
    return readRecord(getMqttPayload(report.payload, report.meta, key) ?? '');
  }

  private announce(deviceId: string) {
    const message = this.lastMessage(deviceId);
    if (message) this.events.publish('_mqt', message);
  }

  private lineTo(deviceId: string): Line {
    const line = this.lines.get(deviceId) ?? { topics: new Set<string>() };
    this.lines.set(deviceId, line);
    return line;
  }

  private deviceOf(deviceId: string): HeardDevice {
    const device = this.devices.get(deviceId) ?? { data: {} };
    this.devices.set(deviceId, device);
    return device;
  }
}

/** Words without a value stay. */
const solveWildCards = ({ wd_id, home_id, user_id }: TopicNames, template: string) =>
  Object.entries({ DEVICE_ID: wd_id, HOME_ID: home_id, USER_ID: user_id }).reduce(
    (topic, [word, value]) => (value ? topic.replaceAll(word, () => value) : topic),
    template,
  );
