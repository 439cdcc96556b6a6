import type { WebSocket } from 'ws';
import type { Platform } from './platform.ts';
import { homeAddress } from './routes/cameras.ts';

type Facts = Record<string, unknown>;

/** Answers to what the application asks of its phone, by the question's name. */
const answers: Record<string, (platform: Platform, question: Facts) => unknown> = {
  /** Whether something accepts connections there. */
  tcp: ({ world }, { host, port }) =>
    world.cameras.some(
      ({ url, udp_offline_port, udp_online_port }) =>
        (host === url && port === udp_offline_port) ||
        (host === homeAddress && port === udp_online_port),
    ),
};

/** What stays true of a phone until it is changed; anything else only happens. */
const lasting = ['platform', 'network', 'wifi', 'position', 'permissions', 'services', 'timezone'];

/** The phones that the application's browser facilities speak with. */
export class Phones {
  private readonly platform: Platform;
  private readonly states = new Map<string, Facts>();
  private readonly sockets = new Map<WebSocket, string>();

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
      wifi: { ssid: 'Lake House' },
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
      socket.send(JSON.stringify({ id, answer: await handler(this.platform, question) }));
    } catch (error) {
      socket.send(JSON.stringify({ id, error: (error as Error).message }));
    }
  }
}
