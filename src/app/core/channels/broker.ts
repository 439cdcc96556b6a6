import { inject, Service } from '@angular/core';
import { AppLife } from '../../platform/app-life/app-life';
import { Network } from '../../platform/network/network';
import { ENVIRONMENT } from '../brand/environment';
import { EventsService } from '../events.service';
import { BrokerSocket } from './broker-socket';

const firstRetryMs = 500;
const longestRetryMs = 10_000;
const probeMs = 500;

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
  private readonly clientId = crypto.randomUUID();
  private login?: { username: string; password: string } | undefined;
  private socket?: BrokerSocket | undefined;
  private retry?: ReturnType<typeof setTimeout>;
  private failures = 0;

  constructor() {
    inject(AppLife).onResume(() => this.revive());
    inject(Network).onChange((connected) => connected && this.revive());
    inject(EventsService).subscribe('wubo_internet', (status) => {
      if (status === 'online' && this.state === 'CLOSED') this.open();
    });
  }

  get address() {
    const { MQTT_SECURED, MQTT_HOST, MQTT_PORT, MQTT_PATH } = this.environment;
    return `${MQTT_SECURED ? 'wss' : 'ws'}://${MQTT_HOST}:${MQTT_PORT}${MQTT_PATH}`;
  }

  /** Ends the connection before and opens one with this login. */
  connect(username: string, password: string) {
    this.login = { username, password };
    this.failures = 0;
    this.open();
  }

  disconnect() {
    this.login = undefined;
    this.leave();
  }

  subscribe(filters: string[], done?: (refusal: Error | null) => void) {
    this.socket?.subscribe(filters, done);
  }

  publish(topic: string, payload: string, options: { qos: 0 | 1 | 2; retain: boolean }) {
    this.socket?.publish(topic, payload, options);
  }

  private open() {
    const { login } = this;
    if (!login) return;
    this.leave();
    this.state = 'CONNECTING';
    try {
      this.socket = new BrokerSocket(
        this.address,
        { ...login, clientId: this.clientId },
        {
          connected: () => {
            this.state = 'CONNECTED';
            this.failures = 0;
            this.started?.();
          },
          heard: (topic, payload) => this.heard?.(topic, payload),
          closed: (reason) => {
            if (reason) console.warn('Message broker:', reason);
            this.openLater();
          },
        },
      );
    } catch (error) {
      console.warn('The message broker cannot be reached', error);
      this.openLater();
    }
  }

  private openLater() {
    this.leave();
    const delayMs = Math.min(longestRetryMs, firstRetryMs * 2 ** this.failures++);
    this.retry = setTimeout(() => this.open(), delayMs);
  }

  /** Nothing of the connection before is heard any more. */
  private leave() {
    clearTimeout(this.retry);
    this.socket?.close();
    this.socket = undefined;
    this.state = 'CLOSED';
  }

  /** A connection that broke while the phone slept may still look open: it must answer. */
  private revive() {
    const { socket, state } = this;
    if (state !== 'CONNECTED' || !socket) return this.open();
    const { received } = socket;
    socket.ping();
    setTimeout(() => {
      if (socket === this.socket && socket.received === received) this.open();
    }, probeMs);
  }
}
