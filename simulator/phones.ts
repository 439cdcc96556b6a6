import type { IncomingMessage } from 'node:http';
import type { WebSocket } from 'ws';
import { getDeviceType } from './devices/device-types.ts';
import type { Platform } from './platform.ts';
import { bluetoothHandlers } from './devices/bluetooth.ts';
import { setupHandlers } from './devices/wifi-setup.ts';
import { vendorSdkHandlers } from './devices/vendor-sdks.ts';
import { receiveSms } from './devices/sms.ts';
import { publicHomeAddress } from './routes/serialize.ts';
import { deriveSecret } from './world.ts';
import type { Device } from './world.ts';

type JsonObject = Record<string, unknown>;
/** `request.phone` is the name of the phone that asks. */
export type PhoneRequestHandler = (
  platform: Platform,
  request: JsonObject,
  phones: Phones,
) => unknown;

/** Handlers for requests of the application's browser facilities, by name. */
const requestHandlers: Record<string, PhoneRequestHandler> = {
  ...bluetoothHandlers,
  ...setupHandlers,
  ...vendorSdkHandlers,
  /** Fails for a read-only tag. */
  writeTag: (platform, { phone, mediaType, record }, phones) => {
    if (phones.getState(String(phone)).lockedTags) throw new Error('The tag is read only');
    platform.addLogEntry('phone', { phone, did: 'write-tag', mediaType, record });
  },
  /** The application returns the result of an account link request. */
  handBack: (platform, { phone, value }, phones) => {
    platform.addLogEntry('phone', { phone, did: 'hand-back', value });
    phones.simulate({ phone, accountLink: null });
  },
  /** Whether a TCP port accepts connections. */
  tcp: ({ world }, { host, port }) =>
    world.cameras.some(
      ({ url, udp_offline_port, udp_online_port }) =>
        (host === url && port === udp_offline_port) ||
        (host === publicHomeAddress && port === udp_online_port),
    ),
  /** Forwards an HTTP request to the device whose access point the phone has joined. */
  accessPoint: (platform, { phone, method, path, body = '' }, phones) => {
    const device = phones.findAccessPointDevice(String(phone));
    if (device?.lan === 'hang') return new Promise(() => undefined);
    if (!device?.access_point || !device.lan) throw new Error('Nobody is there');
    const response = platform.requestDevice(device, String(method), String(path), String(body));
    // With its new settings the device closes its access point, and the phone returns to the home's
    // Wi-Fi.
    if (!device.access_point)
      platform.clock.runAt(platform.clock.now() + 2000, () =>
        phones.simulate({ phone, wifi: homeWifi }),
      );
    return { status: response.status, body: JSON.stringify(response.record) };
  },
};

const describeWifi = (ssid: string) => ({
  ssid,
  bssid: deriveSecret('bssid', ssid)
    .slice(0, 12)
    .replace(/..(?!$)/g, '$&:'),
});
const homeWifi = describeWifi('Lake House');
const getAccessPointName = ({ device_type, wd_id }: Device) =>
  getDeviceType(device_type).wifi_exp + wd_id;

/** The phone that sent a request, from its cookie; in one browser the phone opened last. */
const readSender = ({ headers }: IncomingMessage) =>
  decodeURIComponent(/(?:^|; )phone=([^;]*)/.exec(headers.cookie ?? '')?.[1] ?? '');
export const createPhoneCookie = (phone: string) => `phone=${encodeURIComponent(phone)}; Path=/`;

/** Events that set a lasting state of the phone; all others are only sent. */
const stateFields = [
  'platform',
  'network',
  'wifi',
  'bluetooth',
  'position',
  'permissions',
  'services',
  'timezone',
  'nfcStatus',
  'lockedTags',
  'accountLink',
];

/** The simulated phones behind the application's browser facilities. */
export class Phones {
  private readonly platform: Platform;
  private readonly states = new Map<string, JsonObject>();
  private readonly sockets = new Map<WebSocket, string>();
  private readonly brokerSockets = new Map<WebSocket, string>();

  constructor(platform: Platform) {
    this.platform = platform;
    platform.resetListeners.push(() => {
      this.states.clear();
      for (const [socket, phone] of this.sockets) this.sendState(socket, phone);
    });
  }

  getState(phone: string): JsonObject {
    return {
      platform: 'browser',
      network: true,
      wifi: homeWifi,
      bluetooth: true,
      position: { latitude: 12.971598, longitude: 77.594566 },
      permissions: {},
      services: this.platform.world.devices
        .filter(({ address, lan, access_point }) => address && lan !== false && !access_point)
        .map(({ wifi_hot_name, wifi_local_name, address }) => ({
          name: wifi_hot_name,
          hostname: wifi_local_name,
          address,
        })),
      pushToken: `push-${phone}`,
      timezone: Intl.DateTimeFormat().resolvedOptions().timeZone,
      ...this.states.get(phone),
    };
  }

  /** The device whose access point the phone has joined. */
  findAccessPointDevice(phone: string) {
    const { ssid } = Object(this.getState(phone).wifi) as { ssid?: string };
    return this.platform.world.devices.find((device) => getAccessPointName(device) === ssid);
  }

  /**
   * Whether the phone cannot reach the internet: it has no Wi-Fi or is on a device's access point.
   */
  isOffline(request: IncomingMessage) {
    const phone = readSender(request);
    return !!phone && (!this.getState(phone).wifi || !!this.findAccessPointDevice(phone));
  }

  /** Remembers the connection, so that it closes when the phone's Wi-Fi changes. */
  trackBrokerSocket(socket: WebSocket, request: IncomingMessage) {
    this.brokerSockets.set(socket, readSender(request));
    socket.on('close', () => this.brokerSockets.delete(socket));
  }

  connect(socket: WebSocket, phone: string) {
    this.sockets.set(socket, phone);
    socket.on('close', () => this.sockets.delete(socket));
    socket.on('message', (data: Buffer) => {
      let message: JsonObject;
      try {
        message = JSON.parse(data.toString()) as JsonObject;
      } catch {
        return socket.close(1007, 'Not JSON');
      }
      const { did, ask, id, ...more } = message;
      if (did) this.platform.addLogEntry('phone', { phone, did, ...more });
      if (did === 'sms') receiveSms(this.platform.world, more.number, more.text);
      if (ask) void this.handleRequest(socket, String(ask), id, { phone, ...more });
    });
    this.sendState(socket, phone);
  }

  private sendState(socket: WebSocket, phone: string) {
    socket.send(JSON.stringify({ state: this.getState(phone) }));
  }

  /** Sends events to a phone, one message per key, and stores lasting ones in its state. */
  simulate({ phone = 'phone', ...events }: JsonObject) {
    const name = String(phone);
    if ('wifi' in events) {
      const { ssid } = Object(events.wifi) as { ssid?: string };
      Object.assign(events, { wifi: ssid ? describeWifi(ssid) : null, network: !!ssid });
      for (const [socket, owner] of this.brokerSockets) if (owner === name) socket.terminate();
    }
    for (const [event, value] of Object.entries(events)) {
      if (stateFields.includes(event)) {
        this.states.set(name, { ...this.states.get(name), [event]: value });
      }
      for (const [socket, owner] of this.sockets) {
        if (owner === name) socket.send(JSON.stringify({ happening: event, value }));
      }
    }
    return this.getState(name);
  }

  private async handleRequest(socket: WebSocket, name: string, id: unknown, request: JsonObject) {
    try {
      const handler = requestHandlers[name];
      if (!handler) throw new Error(`The phone does not know "${name}"`);
      socket.send(JSON.stringify({ id, answer: await handler(this.platform, request, this) }));
    } catch (error) {
      socket.send(JSON.stringify({ id, error: (error as Error).message }));
    }
  }
}
