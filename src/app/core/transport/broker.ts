import { inject, Service } from '@angular/core';
import type { IClientOptions, MqttClient, Store } from 'mqtt';
import { AppLife } from '../../platform/app-life/app-life';
import { Network } from '../../platform/network/network';
import { ENVIRONMENT } from '../brand/environment';
import { EventsService } from '../events.service';

const firstRetryMs = 500;
const longestRetryMs = 10_000;
/** A connection that the broker ends sooner is one that it does not want. */
const heldMs = 5000;
const probeMs = 500;

const settings: IClientOptions = {
  protocolVersion: 4,
  // Reports that the broker kept for an absent phone would be old ones: devices are asked anew.
  clean: true,
  connectTimeout: 10_000,
  // When to connect again, and what to do then, is decided here.
  reconnectPeriod: 0,
  resubscribe: false,
  queueQoSZero: false,
  timerVariant: 'native',
};

/**
 * One connection to the message broker. It comes back by itself, at once when the phone wakes or
 * finds its network or the cloud again, and calls `started` each time it stands.
 */
@Service()
export class Broker {
  state: 'CLOSED' | 'CONNECTING' | 'CONNECTED' = 'CLOSED';
  started?: () => void;
  heard?: (topic: string, payload: Uint8Array) => void;

  private readonly environment = inject(ENVIRONMENT);
  private readonly events = inject(EventsService);
  private readonly clientId = crypto.randomUUID();
  private login?: { username: string; password: string } | undefined;
  private client?: MqttClient | undefined;
  /** What the broker has not confirmed goes out again with the next connection. */
  private unconfirmed?: Store | undefined;
  private attempt = 0;
  private failures = 0;
  private timer?: ReturnType<typeof setTimeout>;

  constructor() {
    inject(AppLife).onResume(() => this.revive());
    inject(Network).onChange((connected) => connected && this.revive());
    this.events.subscribe('wubo_internet', (status) => {
      if (status === 'online' && this.state === 'CLOSED') void this.open();
    });
  }

  get address() {
    const { MQTT_SECURED, MQTT_HOST, MQTT_PORT, MQTT_PATH } = this.environment;
    return `${MQTT_SECURED ? 'wss' : 'ws'}://${MQTT_HOST}:${MQTT_PORT}${MQTT_PATH}`;
  }

  /** Ends the connection before and opens one with this login. */
  connect(username: string, password: string) {
    this.login = { username, password };
    this.unconfirmed = undefined;
    this.failures = 0;
    void this.open();
  }

  disconnect() {
    this.login = undefined;
    this.unconfirmed = undefined;
    this.leave();
  }

  subscribe(topics: string[], done?: (refusal: Error | null) => void) {
    // At least once: a report that the network lost comes again.
    this.client?.subscribe(topics, { qos: 1 }, done);
  }

  unsubscribe(topics: string[]) {
    if (this.state === 'CONNECTED') this.client?.unsubscribe(topics);
  }

  publish(topic: string, payload: string, options: { qos: 0 | 1 | 2; retain: boolean }) {
    this.client?.publish(topic, payload, options);
  }

  private async open() {
    const { login } = this;
    if (!login) return;
    this.leave();
    this.state = 'CONNECTING';
    const { attempt } = this;
    try {
      // Nobody needs it before he has signed in.
      const { connect, Store } = await import('mqtt');
      if (attempt !== this.attempt) return;
      const outgoingStore = (this.unconfirmed ??= new Store({ clean: false }));
      const { address, clientId } = this;
      this.follow(connect(address, { ...settings, ...login, clientId, outgoingStore }));
    } catch (error) {
      if (attempt !== this.attempt) return;
      console.warn('The message broker cannot be reached', error);
      this.openLater();
    }
  }

  private follow(client: MqttClient) {
    this.client = client;
    const isCurrent = () => client === this.client;
    let [answered, held] = [false, false];
    client.once('packetreceive', () => (answered = true));
    client.on('message', (topic, payload) => isCurrent() && this.heard?.(topic, payload));
    client.on('error', ({ message }) => isCurrent() && console.warn('Message broker:', message));
    client.on('connect', () => {
      if (!isCurrent()) return;
      this.state = 'CONNECTED';
      this.timer = setTimeout(() => {
        held = true;
        this.failures = 0;
      }, heldMs);
      this.started?.();
    });
    client.on('close', () => {
      if (!isCurrent()) return;
      this.openLater();
      if (!answered || held) return;
      // Twice in a row: it may be for one of these.
      if (this.failures > 1) this.unconfirmed = undefined;
      this.events.publish('broker-refusal');
    });
  }

  private openLater() {
    this.leave();
    const delayMs = Math.min(longestRetryMs, firstRetryMs * 2 ** this.failures++);
    this.timer = setTimeout(() => void this.open(), delayMs);
  }

  /** Nothing of the connection before is heard any more. */
  private leave() {
    this.attempt++;
    clearTimeout(this.timer);
    const { client } = this;
    this.client = undefined;
    this.state = 'CLOSED';
    client?.end(true);
  }

  /** A connection that broke while the phone slept may still look open: it must answer. */
  private revive() {
    const { client, state } = this;
    if (state !== 'CONNECTED' || !client) return void this.open();
    let answered = false;
    client.once('packetreceive', () => (answered = true));
    client.sendPing();
    setTimeout(() => {
      if (client === this.client && !answered) void this.open();
    }, probeMs);
  }
}
