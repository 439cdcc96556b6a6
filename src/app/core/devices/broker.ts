import { inject, InjectionToken, Service } from '@angular/core';
import type { connect, MqttClient } from 'mqtt';
import { AppLife } from '../../platform/app-life/app-life';
import { Network } from '../../platform/network/network';
import { ENVIRONMENT } from '../environment';

/** Fetches the broker client's code, which is large and of no use before sign-in. */
export const BROKER_CLIENT = new InjectionToken<() => Promise<typeof connect>>('broker client', {
  factory: () => () => import('mqtt').then((client) => client.connect),
});

const firstRetryMs = 500;
const longestRetryMs = 10_000;
const probeMs = 500;

/**
 * One connection to the message broker. It comes back by itself, at once when the phone wakes or
 * finds its network again, and calls `started` each time it stands.
 */
@Service()
export class Broker {
  state: 'CLOSED' | 'CONNECTING' | 'CONNECTED' = 'CLOSED';
  started?: () => void;
  heard?: (topic: string, payload: Uint8Array) => void;

  private readonly environment = inject(ENVIRONMENT);
  private readonly loadClient = inject(BROKER_CLIENT);
  private readonly clientId = crypto.randomUUID();
  private login?: { username: string; password: string } | undefined;
  private client?: MqttClient | undefined;
  private retry?: ReturnType<typeof setTimeout>;
  private attempt = 0;
  private failures = 0;

  constructor() {
    inject(AppLife).onResume(() => this.revive());
    inject(Network).onChange((connected) => connected && this.revive());
  }

  get address() {
    const { MQTT_SECURED, MQTT_HOST, MQTT_PORT, MQTT_PATH } = this.environment;
    return `${MQTT_SECURED ? 'wss' : 'ws'}://${MQTT_HOST}:${MQTT_PORT}${MQTT_PATH}`;
  }

  /** Ends the connection before and opens one with this login. */
  connect(username: string, password: string) {
    this.login = { username, password };
    this.failures = 0;
    void this.open();
  }

  disconnect(force = false) {
    this.login = undefined;
    this.leave(force);
  }

  subscribe(filters: string[], done?: (refusal: Error | null) => void) {
    this.client?.subscribe(filters, { qos: 1 }, done);
  }

  publish(topic: string, payload: string, options: { qos: 0 | 1 | 2; retain: boolean }) {
    this.client?.publish(topic, payload, options);
  }

  private async open() {
    const { login } = this;
    if (!login) return;
    this.leave(true);
    this.state = 'CONNECTING';
    const attempt = this.attempt;
    const current = () => attempt === this.attempt;
    try {
      const connect = await this.loadClient();
      if (!current()) return;
      this.client = connect(this.address, {
        ...login,
        clientId: this.clientId,
        connectTimeout: 10_000,
        reconnectPeriod: 0,
        timerVariant: 'native',
      });
    } catch (error) {
      console.warn('The message broker cannot be reached', error);
      if (current()) this.openLater();
      return;
    }
    this.client.on('connect', () => {
      if (!current()) return;
      this.state = 'CONNECTED';
      this.failures = 0;
      this.started?.();
    });
    this.client.on('message', (topic, payload) => {
      if (current()) this.heard?.(topic, payload);
    });
    this.client.on('error', ({ message }) => console.warn('Message broker:', message));
    this.client.on('close', () => {
      if (current()) this.openLater();
    });
  }

  private openLater() {
    this.leave(true);
    const delayMs = Math.min(longestRetryMs, firstRetryMs * 2 ** this.failures++);
    this.retry = setTimeout(() => void this.open(), delayMs);
  }

  /** Nothing of the connection before is heard any more. */
  private leave(force: boolean) {
    clearTimeout(this.retry);
    this.attempt++;
    this.client?.end(force);
    this.client = undefined;
    this.state = 'CLOSED';
  }

  /** A connection that broke while the phone slept may still look open: it must answer. */
  private revive() {
    if (this.state !== 'CONNECTED' || !this.client) return void this.open();
    const { attempt } = this;
    const silence = setTimeout(() => {
      if (attempt === this.attempt) void this.open();
    }, probeMs);
    this.client.once('packetreceive', () => clearTimeout(silence));
    this.client.sendPing();
  }
}
