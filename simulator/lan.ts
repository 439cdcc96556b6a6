import { createHmac } from 'node:crypto';
import { createServer } from 'node:http';
import type { IncomingMessage, Server, ServerResponse } from 'node:http';
import type { AddressInfo } from 'node:net';
import { text } from 'node:stream/consumers';
import { draw } from './devices/curtain.ts';
import { blast } from './devices/infrared.ts';
import { dim, turn } from './devices/switch.ts';
import { typeOf } from './devices/types.ts';
import type { Platform } from './platform.ts';
import type { Device } from './world.ts';

/** From here on devices share one port, so that a home of hundreds opens at once. */
const OWN_PORTS = 40;

/** What a device accepts as "now" on either side, in the signature's tenths of a second. */
const TOLERANCE = 5 * 600;

/** The real time counts here: the phone's clock does not follow the platform's. */
function signed({ apikey, apiSecret }: Device, query: URLSearchParams) {
  const time = query.get('meta1') ?? '';
  const right = createHmac('sha256', apiSecret).update(`${time},${apikey}`).digest('hex');
  const late = Math.abs((Math.floor(Date.now() / 100) % 1e9) - Number(time));
  return (
    /^\d{9}$/.test(time) &&
    Math.min(late, 1e9 - late) <= TOLERANCE &&
    query.get('apikey') === apikey &&
    query.get('meta') === right
  );
}

const directions: Record<string, string> = { '1': 'cart_up', '-1': 'cart_down', '0': 'cart_stop' };

/** What a device does for each request; no answer means that it cannot do this. */
const requests: Record<string, (device: Device, form: URLSearchParams) => boolean> = {
  'GET /api/switch': ({ state }) => !!state.switch || !!state.curt,
  'POST /api/switch': (device, form) => {
    const [no, value] = [Number(form.get('key')), Number(form.get('value'))];
    return form.get('is_dimmer') === 'true'
      ? dim(device, no, value)
      : (value === 0 || value === 1) && turn(device, no, value === 1);
  },
  // A position (2) comes without its value on this road, so the curtain stays where it is.
  'POST /api/curt': (device, form) =>
    form.get('key') === 'control' &&
    draw(device, directions[form.get('value') ?? ''] ?? 'cart_stop'),
  'POST /custom/ir': blast,
};

/** The devices' HTTP interfaces on the home network, which is this machine's loopback address. */
export async function startLan(platform: Platform) {
  const servers: Server[] = [];

  async function answer(request: IncomingMessage, response: ServerResponse) {
    const { pathname, searchParams } = new URL(request.url ?? '', 'http://device');
    const address = `127.0.0.1:${request.socket.localPort}`;
    const here = platform.world.devices.filter((device) => device.address === address);
    const device = here.find(({ apikey }) => apikey === searchParams.get('apikey')) ?? here[0];
    if (!device || device.lan === false) return void request.socket.resetAndDestroy();
    if (device.lan === 'hang') return;
    response.setHeader('Access-Control-Allow-Origin', '*');
    if (request.method === 'OPTIONS') {
      response.setHeader(
        'Access-Control-Allow-Headers',
        'Access-Control-Allow-Origin, Content-Type',
      );
      response.setHeader('Access-Control-Allow-Methods', 'GET, POST');
      return void response.writeHead(204).end();
    }
    const body = await text(request);
    const reply = (status: number, record: unknown) => {
      platform.note('device', {
        device: device.wd_id,
        method: request.method,
        url: request.url,
        status,
        ...(body && { body }),
      });
      response
        .writeHead(status, { 'Content-Type': 'application/json' })
        .end(JSON.stringify(record));
    };
    const work = requests[`${request.method} ${pathname}`];
    if (!signed(device, searchParams)) return reply(401, { err: 'Wrong signature' });
    if (!work) return reply(404, { err: `There is no ${pathname}` });
    const form = new URLSearchParams(body);
    const done =
      request.method === 'GET'
        ? work(device, form)
        : platform.act(device, '', () => work(device, form));
    if (!done) return reply(400, { err: 'The device cannot do this' });
    return reply(200, { ...device.state.switch, ...device.state.curt });
  }

  async function listen() {
    const server = createServer((request, response) => {
      response.shouldKeepAlive = false;
      answer(request, response).catch(() => request.socket.destroy());
    });
    await new Promise<void>((done) => server.listen(0, '127.0.0.1', done));
    return server;
  }

  /** Gives every device on the home network its address, which it keeps over a reset. */
  async function open() {
    const onWifi = platform.world.devices.filter(
      ({ device_type }) => typeOf(device_type).connectivity_type !== 2,
    );
    const missing = Math.min(onWifi.length, OWN_PORTS) - servers.length;
    servers.push(...(await Promise.all(Array.from({ length: Math.max(0, missing) }, listen))));
    onWifi.forEach((device, at) => {
      const { port } = servers[Math.min(at, OWN_PORTS - 1)]!.address() as AddressInfo;
      device.address = `127.0.0.1:${port}`;
    });
  }
  await open();
  platform.whenReset.push(open);
  return {
    close() {
      for (const server of servers) {
        server.close();
        server.closeAllConnections();
      }
    },
  };
}
