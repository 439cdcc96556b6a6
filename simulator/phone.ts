import type { IncomingMessage } from 'node:http';
import type { WebSocket } from 'ws';
import { typeOf } from './devices/types.ts';
import type { Platform } from './platform.ts';
import { bluetoothAnswers } from './devices/bluetooth.ts';
import { setupAnswers } from './devices/setup.ts';
import { platformAnswers } from './devices/outside.ts';
import { readText } from './devices/texting.ts';
import { homeAddress } from './routes/records.ts';
import { secret } from './world.ts';
import type { Device } from './world.ts';

type Facts = Record<string, unknown>;
/** `phone` of the question is who asks. */
export type Answer = (platform: Platform, question: Facts, phones: Phones) => unknown;

/** Answers to what the application asks of its phone, by the question's name. */
const answers: Record<string, Answer> = {
  ...bluetoothAnswers,
  ...setupAnswers,
  ...platformAnswers,
  /** Some tags can only be read. */
  writeTag: (platform, { phone, mediaType, record }, phones) => {
    if (phones.state(String(phone)).lockedTags) throw new Error('The tag is read only');
    platform.note('phone', { phone, did: 'write-tag', mediaType, record });
  },
  /** With its answer the request to link accounts is done. */
  handBack: (platform, { phone, value }, phones) => {
    platform.note('phone', { phone, did: 'hand-back', value });
    phones.happen({ phone, accountLink: null });
  },
  /** Whether something accepts connections there. */
  tcp: ({ world }, { host, port }) =>
    world.cameras.some(
      ({ url, udp_offline_port, udp_online_port }) =>
        (host === url && port === udp_offline_port) ||
        (host === homeAddress && port === udp_online_port),
    ),
  /** What the device says on whose access point the phone is. */
  accessPoint: (platform, { phone, method, path, body = '' }, phones) => {
    const device = phones.deviceAt(String(phone));
    if (device?.lan === 'hang') return new Promise(() => undefined);
    if (!device?.access_point || !device.lan) throw new Error('Nobody is there');
    const answer = platform.ask(device, String(method), String(path), String(body));
    // Its access point closes with its new settings, and phones go back to a Wi-Fi that they know.
    if (!device.access_point)
      platform.clock.at(platform.clock.now() + 2000, () =>
        phones.happen({ phone, wifi: homeWifi }),
      );
    return { status: answer.status, body: JSON.stringify(answer.record) };
  },
};

const network = (ssid: string) => ({
  ssid,
  bssid: secret('bssid', ssid)
    .slice(0, 12)
    .replace(/..(?!$)/g, '$&:'),
});
const homeWifi = network('Lake House');
const accessPointOf = ({ device_type, wd_id }: Device) => typeOf(device_type).wifi_exp + wd_id;

/** Which phone sends a request. Those in one browser are the one that was opened last. */
const senderOf = ({ headers }: IncomingMessage) =>
  decodeURIComponent(/(?:^|; )phone=([^;]*)/.exec(headers.cookie ?? '')?.[1] ?? '');
export const senderCookie = (phone: string) => `phone=${encodeURIComponent(phone)}; Path=/`;

/** What stays true of a phone until it is changed; anything else only happens. */
const lasting = [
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

/** The phones that the application's browser facilities speak with. */
export class Phones {
  private readonly platform: Platform;
  private readonly states = new Map<string, Facts>();
  private readonly sockets = new Map<WebSocket, string>();
  private readonly brokerSockets = new Map<WebSocket, string>();

  constructor(platform: Platform) {
    this.platform = platform;
    platform.whenReset.push(() => {
      this.states.clear();
      for (const [socket, phone] of this.sockets) this.tellState(socket, phone);
    });
  }

  state(phone: string): Facts {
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

  /** On whose access point a phone is. */
  deviceAt(phone: string) {
    const { ssid } = Object(this.state(phone).wifi) as { ssid?: string };
    return this.platform.world.devices.find((device) => accessPointOf(device) === ssid);
  }

  /** From a device's access point, or without Wi-Fi, a phone reaches neither cloud nor broker. */
  isAway(request: IncomingMessage) {
    const phone = senderOf(request);
    return !!phone && (!this.state(phone).wifi || !!this.deviceAt(phone));
  }

  /** A phone's connection to the broker lasts as long as its Wi-Fi. */
  takeBroker(socket: WebSocket, request: IncomingMessage) {
    this.brokerSockets.set(socket, senderOf(request));
    socket.on('close', () => this.brokerSockets.delete(socket));
  }

  take(socket: WebSocket, phone: string) {
    this.sockets.set(socket, phone);
    socket.on('close', () => this.sockets.delete(socket));
    socket.on('message', (data: Buffer) => {
      let message: Facts;
      try {
        message = JSON.parse(data.toString()) as Facts;
      } catch {
        return socket.close(1007, 'Not JSON');
      }
      const { did, ask, id, ...more } = message;
      if (did) this.platform.note('phone', { phone, did, ...more });
      if (did === 'sms') readText(this.platform.world, more.number, more.text);
      if (ask) void this.answer(socket, String(ask), id, { phone, ...more });
    });
    this.tellState(socket, phone);
  }

  private tellState(socket: WebSocket, phone: string) {
    socket.send(JSON.stringify({ state: this.state(phone) }));
  }

  /** Lets things happen to a phone: each key is told by itself, and the lasting ones are remembered. */
  happen({ phone = 'phone', ...happenings }: Facts) {
    const name = String(phone);
    if ('wifi' in happenings) {
      const { ssid } = Object(happenings.wifi) as { ssid?: string };
      Object.assign(happenings, { wifi: ssid ? network(ssid) : null, network: !!ssid });
      for (const [socket, of] of this.brokerSockets) if (of === name) socket.terminate();
    }
    for (const [happening, value] of Object.entries(happenings)) {
      if (lasting.includes(happening)) {
        this.states.set(name, { ...this.states.get(name), [happening]: value });
      }
      for (const [socket, of] of this.sockets) {
        if (of === name) socket.send(JSON.stringify({ happening, value }));
      }
    }
    return this.state(name);
  }

  private async answer(socket: WebSocket, ask: string, id: unknown, question: Facts) {
    try {
      const handler = answers[ask];
      if (!handler) throw new Error(`The phone does not know "${ask}"`);
      socket.send(JSON.stringify({ id, answer: await handler(this.platform, question, this) }));
    } catch (error) {
      socket.send(JSON.stringify({ id, error: (error as Error).message }));
    }
  }
}
