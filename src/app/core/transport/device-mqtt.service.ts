import { inject, Service } from '@angular/core';
import { EventsService } from '../events.service';
import { getMqttPayload } from '../utils/ciphers';
import { SwitchCommand } from '../model/command';
import { DeviceData, DeviceStateMessage } from '../model/device-message';
import { LocalService } from '../storage/local.service';
import { BrokerConnection } from './broker-connection';
import { mergeReport, parseRecord } from './device-report';
import { QoS } from './mqtt-client';
import { timeSliced } from './time-sliced';

const EVENT_CONSTANTS = {
  CONFIGURATION_RECEIVED: 'CFG_RCVD',
  NEW_COMMENT_ON_TICKET: 'COMMENT_ON_TICKET',
  LOCK_OPERATION: 'LOCK_OP',
  LOCK_OFFLINE_KEY_RECEIVED: 'LOCK_PR',
  SMART_CONFIG_SUCCESS: 'SMC_S',
} as const;

/** Values for the placeholders of a topic template. */
export interface TopicValues {
  wd_id?: string;
  home_id?: string;
  user_id?: string;
}

export interface PublishOptions {
  qos: QoS;
  retain: boolean;
}

/** Times are those of `performance.now()`, as the phone's clock can be changed. */
interface BrokerDeviceState {
  /** 1: online; 2: offline; 3: reports although its status topic says offline. */
  status?: number;
  /** Time of the last report; removed when the state has to be requested again. */
  lastSeenMs?: number;
  receivedMs?: number;
  data: DeviceData;
}

/** Topics and key of a device. */
interface DeviceSubscription {
  /** Topics to subscribe to, in addition to those of the whole home. */
  topics: Set<string>;
  /** Topics to publish to instead of the default one. */
  publishTopics?: string[];
  /** Decrypts the device's reports. */
  key?: string;
  /** A screen needs the device: ping it after each reconnection. */
  pingOnConnect?: boolean;
}

const maxReportAgeMs = 10_000;
const repeatAfterMs = 100;

/**
 * The home's devices via the message broker: subscribes to their reports, merges these and requests
 * new ones.
 */
@Service()
export class DeviceMqttService {
  private readonly broker = inject(BrokerConnection);
  private readonly events = inject(EventsService);
  private readonly local = inject(LocalService);

  private readonly devices = new Map<string, BrokerDeviceState>();
  private readonly subscriptions = new Map<string, DeviceSubscription>();
  private pendingTopics: string[] = [];
  private isSubscriptionRefused = false;
  private lastConnectMs = 0;

  private readonly decoder = new TextDecoder();
  private readonly queuePing = timeSliced(([topic, options]: [string, PublishOptions]) =>
    this.broker.publish(topic, 'a', options),
  );

  constructor() {
    this.broker.onConnected = () => this.subscribeAll();
    const handle = timeSliced(([topic, payload]: [string, Uint8Array]) =>
      this.handleMessage(topic, this.decoder.decode(payload)),
    );
    this.broker.onMessage = (topic, payload) => handle([topic, payload]);
  }

  /** The user name is the home's id. Earlier subscriptions and pings are repeated. */
  connect(username: string, password: string) {
    if (!this.local.isDemoUser()) this.broker.connect(username, password);
  }

  /** Also removes all subscriptions, as the next connection may be for another home. */
  disconnect() {
    this.subscriptions.clear();
    this.broker.disconnect();
  }

  /**
   * Unsubscribes from all devices except these, as the broker rejects devices of other homes.
   * Returns whether there were any.
   */
  removeOthers(deviceIds: string[]): boolean {
    const ids = new Set(deviceIds);
    const removed = [...this.subscriptions].filter(([id]) => !ids.has(id));
    for (const [id] of removed) {
      this.subscriptions.delete(id);
      this.devices.delete(id);
    }
    const topics = removed.flatMap(([, subscription]) => [...subscription.topics]);
    if (topics.length) this.broker.unsubscribe(topics);
    return removed.length > 0;
  }

  mqttClosed(): boolean {
    return !this.local.isDemoUser() && this.broker.state !== 'CONNECTED';
  }

  /**
   * Start of the current connection, since when no report was missed; Infinity without a
   * connection.
   */
  get connectedSinceMs(): number {
    return this.mqttClosed() ? Infinity : this.lastConnectMs;
  }

  subscribeDevicesForStatus(deviceId: string) {
    this.subscribeTopic(deviceId, `WU/${deviceId}/status`);
  }

  subscribeMqttExtra(names: TopicValues & { wd_id: string }, template: string) {
    this.subscribeTopic(names.wd_id, solveWildCards(names, template));
  }

  /** The template can contain several topics, separated by commas. */
  savePubTopics(names: TopicValues & { wd_id: string }, template: string) {
    const topics = solveWildCards(names, template).split(',').filter(Boolean);
    this.subscriptionOf(names.wd_id).publishTopics = topics;
  }

  /**
   * Requests a report. A device that reported in the last 10 s, or is online with `respectStatus`,
   * is answered for from memory unless `force` is set.
   */
  unsafePublish(
    deviceId: string,
    key?: string | null,
    options?: PublishOptions | null,
    respectStatus = false,
    force = false,
  ): true | undefined {
    if (this.local.isDemoUser()) {
      this.stateOf(deviceId).status = 1;
      const data = { switch: { relays: [] } };
      this.events.publish('_mqt', { status: 1, data, device_id: deviceId });
      return true;
    }
    const subscription = this.subscriptionOf(deviceId);
    if (key) subscription.key = key;
    subscription.pingOnConnect = true;
    const device = this.devices.get(deviceId);
    const ageMs = performance.now() - (device?.lastSeenMs ?? -Infinity);
    const isFresh = ageMs <= maxReportAgeMs || (respectStatus && device?.status === 1);
    if (isFresh && !force) {
      setTimeout(() => this.publishState(deviceId), repeatAfterMs);
      return undefined;
    }
    if (device && ageMs > maxReportAgeMs) device.data = {};
    this.ping(deviceId, options ?? undefined);
    return undefined;
  }

  whatsMyStatus(deviceId: string): boolean {
    return (this.devices.get(deviceId)?.status ?? 0) % 2 === 1;
  }

  /** The merged state of a device, for screens that subscribed later. */
  lastMessage(deviceId: string): DeviceStateMessage | undefined {
    const { data, status, receivedMs } = this.devices.get(deviceId) ?? {};
    return data && { data, device_id: deviceId, status, receivedMs };
  }

  /** Assumes the state of a command that the cloud accepted, until the device reports. */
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

  /** Subscribes again if the broker had rejected the topics of the home and the user. */
  checkSubscriber() {
    if (this.isSubscriptionRefused) this.subscribeAll();
  }

  /**
   * Runs after each connection. Pings the devices only when the subscriptions are confirmed, so
   * that no answer is missed.
   */
  private subscribeAll() {
    this.events.publish('broker-connected');
    this.lastConnectMs = performance.now();
    // Reports may have been missed while there was no connection.
    for (const device of this.devices.values()) {
      device.data = {};
      delete device.lastSeenMs;
    }
    const subscriptions = [...this.subscriptions];
    const topics = subscriptions.flatMap(([, subscription]) => [...subscription.topics]);
    topics.push(`WU/+/${this.local.getCurrentHome()}/ping/get`);
    const user = this.local.getUser()._id;
    if (user) topics.push(`OP/${user}/notification`);
    this.pendingTopics = [];
    this.broker.subscribe(topics, (refusal) => {
      this.isSubscriptionRefused = refusal !== null;
      // Devices may have been removed from the home in the meantime.
      for (const [deviceId] of subscriptions)
        if (this.subscriptions.get(deviceId)?.pingOnConnect) this.ping(deviceId);
    });
  }

  /** Combines the subscriptions of one synchronous run into a single packet. */
  private subscribeTopic(deviceId: string, topic: string) {
    const { topics } = this.subscriptionOf(deviceId);
    if (!topic || topics.has(topic) || this.local.isDemoUser()) return;
    topics.add(topic);
    if (this.broker.state !== 'CONNECTED') return;
    if (!this.pendingTopics.length) {
      queueMicrotask(() => {
        if (this.pendingTopics.length) this.broker.subscribe(this.pendingTopics);
        this.pendingTopics = [];
      });
    }
    this.pendingTopics.push(topic);
  }

  /** Does nothing without a connection: `subscribeAll` pings the device later. */
  private ping(deviceId: string, options: PublishOptions = { qos: 1, retain: false }) {
    if (this.broker.state !== 'CONNECTED') return;
    const ownTopics = this.subscriptions.get(deviceId)?.publishTopics;
    const topics = ownTopics?.length
      ? ownTopics
      : [`WU/${deviceId}/${this.local.getCurrentHome()}/ping/set`];
    for (const topic of topics) this.queuePing([topic, options]);
  }

  private handleMessage(topic: string, text: string) {
    const [root, deviceId = '', ...rest] = topic.split('/');
    if (root === 'OP') {
      const message = parseRecord(text);
      // Only messages on a device's own topics may carry its id.
      if (message) this.events.publish('_mqt', { ...message, device_id: undefined });
      return;
    }
    if (rest.join() !== 'status') this.handleReport(deviceId, text);
    else if (text) this.stateOf(deviceId).status = text === '1' ? 1 : 2;
    this.publishState(deviceId);
  }

  private handleReport(deviceId: string, text: string) {
    const report = this.decrypt(deviceId, parseRecord(text));
    if (!report) return;
    const device = this.stateOf(deviceId);
    const event = mergeReport(device.data, report);
    if (event) {
      this.events.publish('_mqt', { ev: event, status: device.status, device_id: deviceId });
      return;
    }
    if (device.status !== 1) device.status = 3;
    device.lastSeenMs = device.receivedMs = performance.now();
  }

  private decrypt(deviceId: string, report?: Record<string, unknown>) {
    const key = this.subscriptions.get(deviceId)?.key;
    if (!key || typeof report?.payload !== 'string' || typeof report.meta !== 'string')
      return report;
    return parseRecord(getMqttPayload(report.payload, report.meta, key) ?? '');
  }

  private publishState(deviceId: string) {
    const message = this.lastMessage(deviceId);
    if (message) this.events.publish('_mqt', message);
  }

  private subscriptionOf(deviceId: string): DeviceSubscription {
    const subscription = this.subscriptions.get(deviceId) ?? { topics: new Set<string>() };
    this.subscriptions.set(deviceId, subscription);
    return subscription;
  }

  private stateOf(deviceId: string): BrokerDeviceState {
    const device = this.devices.get(deviceId) ?? { data: {} };
    this.devices.set(deviceId, device);
    return device;
  }
}

/** Placeholders without a value stay in the topic. */
const solveWildCards = ({ wd_id, home_id, user_id }: TopicValues, template: string) =>
  Object.entries({ DEVICE_ID: wd_id, HOME_ID: home_id, USER_ID: user_id }).reduce(
    (topic, [word, value]) => (value ? topic.replaceAll(word, () => value) : topic),
    template,
  );
