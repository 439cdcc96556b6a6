import { inject, Service, signal } from '@angular/core';
import { AppLifecycle } from '../../platform/app-lifecycle/app-lifecycle';
import { Network } from '../../platform/network/network';
import { ENVIRONMENT } from '../brand/environment';
import { EventsService } from '../events.service';
import { MqttClient, QoS, Unconfirmed } from './mqtt-client';

const firstRetryMs = 500;
const maxRetryMs = 10_000;
/** A connection that closes earlier counts as rejected by the broker. */
const stableAfterMs = 5000;
const pingTimeoutMs = 500;

/**
 * A connection to the message broker that reconnects by itself, at once after the phone wakes up or
 * is online again. `onConnected` runs each time.
 */
@Service()
export class BrokerConnection {
  private readonly connectionState = signal<'CLOSED' | 'CONNECTING' | 'CONNECTED'>('CLOSED');
  onConnected?: () => void;
  onMessage?: (topic: string, payload: Uint8Array) => void;

  private readonly environment = inject(ENVIRONMENT);
  private readonly events = inject(EventsService);
  private readonly clientId = crypto.randomUUID();
  private credentials?: { username: string; password: string } | undefined;
  private client?: MqttClient | undefined;
  /** Messages to be sent again with the next connection. */
  private unconfirmed: Unconfirmed = new Map();
  private lastPacketMs = 0;
  private failures = 0;
  private timer?: ReturnType<typeof setTimeout>;

  constructor() {
    inject(AppLifecycle).onResume(() => this.checkConnection());
    inject(Network).onChange((connected) => connected && this.checkConnection());
    this.events.subscribe('wubo_internet', (status) => {
      if (status === 'online' && this.state === 'CLOSED') this.open();
    });
  }

  get state() {
    return this.connectionState();
  }

  get address() {
    const { MQTT_SECURED, MQTT_HOST, MQTT_PORT, MQTT_PATH } = this.environment;
    return `${MQTT_SECURED ? 'wss' : 'ws'}://${MQTT_HOST}:${MQTT_PORT}${MQTT_PATH}`;
  }

  /** Replaces the current connection by one with these credentials. */
  connect(username: string, password: string) {
    this.credentials = { username, password };
    this.unconfirmed = new Map();
    this.failures = 0;
    void this.open();
  }

  disconnect() {
    this.credentials = undefined;
    this.unconfirmed = new Map();
    this.close();
  }

  subscribe(topics: string[], done?: (refusal: Error | null) => void) {
    this.client?.subscribe(topics, done);
  }

  unsubscribe(topics: string[]) {
    if (this.state === 'CONNECTED') this.client?.unsubscribe(topics);
  }

  publish(topic: string, payload: string, options: { qos: QoS; retain: boolean }) {
    this.client?.publish(topic, payload, options);
  }

  private open() {
    const { credentials, clientId } = this;
    if (!credentials) return;
    this.close();
    this.connectionState.set('CONNECTING');
    let hasAnswered = false;
    let isStable = false;
    const isCurrent = () => client === this.client;
    const client = new MqttClient(this.address, { ...credentials, clientId }, this.unconfirmed, {
      onPacket: () => {
        hasAnswered = true;
        this.lastPacketMs = performance.now();
      },
      onMessage: (topic, payload) => this.onMessage?.(topic, payload),
      onFailure: (reason) => console.warn('Message broker:', reason),
      onConnected: () => {
        this.connectionState.set('CONNECTED');
        this.timer = setTimeout(() => {
          isStable = true;
          this.failures = 0;
        }, stableAfterMs);
        this.onConnected?.();
      },
      onClosed: () => {
        if (!isCurrent()) return;
        this.scheduleReconnect();
        if (!hasAnswered || isStable) return;
        // After two failures in a row: one of these messages may be the reason.
        if (this.failures > 1) this.unconfirmed = new Map();
        this.events.publish('broker-refusal');
      },
    });
    this.client = client;
  }

  private scheduleReconnect() {
    this.close();
    const delayMs = Math.min(maxRetryMs, firstRetryMs * 2 ** this.failures++);
    this.timer = setTimeout(() => this.open(), delayMs);
  }

  /** Closes the connection. Its callbacks are ignored from now on. */
  private close() {
    clearTimeout(this.timer);
    const { client } = this;
    this.client = undefined;
    this.connectionState.set('CLOSED');
    client?.disconnect();
  }

  /**
   * A connection that broke while the phone slept may still look open, so it has to answer a ping.
   */
  private checkConnection() {
    const { client, state } = this;
    if (state !== 'CONNECTED' || !client) return this.open();
    const pingedMs = performance.now();
    client.ping();
    setTimeout(() => {
      if (client === this.client && this.lastPacketMs < pingedMs) this.open();
    }, pingTimeoutMs);
  }
}
