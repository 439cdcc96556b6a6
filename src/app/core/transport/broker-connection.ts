import { inject, Service, signal } from '@angular/core';
import { AppLifecycle } from '../../platform/app-lifecycle/app-lifecycle';
import { Network } from '../../platform/network/network';
import { ENVIRONMENT } from '../brand/environment';
import { EventsService } from '../events.service';
import { MqttClient, Quality, Unconfirmed } from './mqtt-client';

const firstRetryMs = 500;
const longestRetryMs = 10_000;
/** A connection that the broker ends sooner is one that it does not want. */
const heldMs = 5000;
const probeMs = 500;

/**
 * One connection to the message broker. It comes back by itself, at once when the phone wakes or
 * finds its network or the cloud again, and calls `started` each time it stands.
 */
@Service()
export class Broker {
  private readonly stage = signal<'CLOSED' | 'CONNECTING' | 'CONNECTED'>('CLOSED');
  started?: () => void;
  heard?: (topic: string, payload: Uint8Array) => void;

  private readonly environment = inject(ENVIRONMENT);
  private readonly events = inject(EventsService);
  private readonly clientId = crypto.randomUUID();
  private login?: { username: string; password: string } | undefined;
  private client?: MqttClient | undefined;
  /** What the broker has not confirmed goes out again with the next connection. */
  private unconfirmed: Unconfirmed = new Map();
  private answeredMs = 0;
  private failures = 0;
  private timer?: ReturnType<typeof setTimeout>;

  constructor() {
    inject(AppLifecycle).onResume(() => this.revive());
    inject(Network).onChange((connected) => connected && this.revive());
    this.events.subscribe('wubo_internet', (status) => {
      if (status === 'online' && this.state === 'CLOSED') this.open();
    });
  }

  get state() {
    return this.stage();
  }

  get address() {
    const { MQTT_SECURED, MQTT_HOST, MQTT_PORT, MQTT_PATH } = this.environment;
    return `${MQTT_SECURED ? 'wss' : 'ws'}://${MQTT_HOST}:${MQTT_PORT}${MQTT_PATH}`;
  }

  /** Ends the connection before and opens one with this login. */
  connect(username: string, password: string) {
    this.login = { username, password };
    this.unconfirmed = new Map();
    this.failures = 0;
    void this.open();
  }

  disconnect() {
    this.login = undefined;
    this.unconfirmed = new Map();
    this.leave();
  }

  subscribe(topics: string[], done?: (refusal: Error | null) => void) {
    this.client?.subscribe(topics, done);
  }

  unsubscribe(topics: string[]) {
    if (this.state === 'CONNECTED') this.client?.unsubscribe(topics);
  }

  publish(topic: string, payload: string, options: { qos: Quality; retain: boolean }) {
    this.client?.publish(topic, payload, options);
  }

  private open() {
    const { login, clientId } = this;
    if (!login) return;
    this.leave();
    this.stage.set('CONNECTING');
    let [answered, held] = [false, false];
    const isCurrent = () => client === this.client;
    const client = new MqttClient(this.address, { ...login, clientId }, this.unconfirmed, {
      packet: () => {
        answered = true;
        this.answeredMs = performance.now();
      },
      message: (topic, payload) => this.heard?.(topic, payload),
      failed: (reason) => console.warn('Message broker:', reason),
      started: () => {
        this.stage.set('CONNECTED');
        this.timer = setTimeout(() => {
          held = true;
          this.failures = 0;
        }, heldMs);
        this.started?.();
      },
      closed: () => {
        if (!isCurrent()) return;
        this.openLater();
        if (!answered || held) return;
        // Twice in a row: it may be for one of these.
        if (this.failures > 1) this.unconfirmed = new Map();
        this.events.publish('broker-refusal');
      },
    });
    this.client = client;
  }

  private openLater() {
    this.leave();
    const delayMs = Math.min(longestRetryMs, firstRetryMs * 2 ** this.failures++);
    this.timer = setTimeout(() => this.open(), delayMs);
  }

  /** Nothing of the connection before is heard any more. */
  private leave() {
    clearTimeout(this.timer);
    const { client } = this;
    this.client = undefined;
    this.stage.set('CLOSED');
    client?.leave();
  }

  /** A connection that broke while the phone slept may still look open: it must answer. */
  private revive() {
    const { client, state } = this;
    if (state !== 'CONNECTED' || !client) return this.open();
    const askedMs = performance.now();
    client.ping();
    setTimeout(() => {
      if (client === this.client && this.answeredMs < askedMs) this.open();
    }, probeMs);
  }
}
