import { createHmac } from 'node:crypto';
import { createServer } from 'node:http';
import type { IncomingMessage, Server, ServerResponse } from 'node:http';
import type { AddressInfo } from 'node:net';
import { networkInterfaces } from 'node:os';
import { text } from 'node:stream/consumers';
import { getSettings, applySettings, getDeviceStatus } from './devices/settings.ts';
import { moveCurtain } from './devices/curtain.ts';
import { sendSignals, readFormSignals } from './devices/infrared.ts';
import { joinNetwork } from './devices/wifi-joining.ts';
import { visibleNetworks } from './devices/wifi-setup.ts';
import { setDimmer, setSwitch } from './devices/switch.ts';
import { getDeviceType } from './devices/device-types.ts';
import { parseJson } from './platform.ts';
import type { Platform } from './platform.ts';
import type { Device, World } from './world.ts';

/**
 * The first devices have a port each, all others share the last one: opening hundreds takes too
 * long.
 */
const MAX_OWN_PORTS = 80;

/** The accepted clock difference, in tenths of a second like the signature's time. */
const SIGNATURE_TOLERANCE = 5 * 600;

/** Accepts real time and the simulator's time, since tests may move only one of the two clocks. */
function isSigned({ apikey, apiSecret }: Device, query: URLSearchParams, now: number) {
  const time = query.get('meta1') ?? '';
  const expectedSignature = createHmac('sha256', apiSecret)
    .update(`${time},${apikey}`)
    .digest('hex');
  const isWithinTolerance = (moment: number) => {
    const difference = Math.abs((Math.floor(moment / 100) % 1e9) - Number(time));
    return Math.min(difference, 1e9 - difference) <= SIGNATURE_TOLERANCE;
  };
  return (
    /^\d{9}$/.test(time) &&
    [Date.now(), now].some(isWithinTolerance) &&
    query.get('apikey') === apikey &&
    query.get('meta') === expectedSignature
  );
}

/** A device that belongs to a home and knows its Wi-Fi accepts settings only with its signature. */
const acceptsSettings = (device: Device, query: URLSearchParams, now: number) =>
  device.setup !== 'refuses' &&
  (!device.home ||
    !(device.device_config.wifi as unknown[] | undefined)?.length ||
    isSigned(device, query, now));

const curtainActions: Record<string, string> = {
  '1': 'cart_up',
  '-1': 'cart_down',
  '0': 'cart_stop',
};

/** Handlers by method and path; false means that the device cannot do this. */
const requestHandlers: Record<
  string,
  (device: Device, form: URLSearchParams, body: string, world: World) => boolean | object
> = {
  // Infrared blasters have no switch state, but answer this request as a reachability check.
  'GET /api/switch': () => true,
  'POST /api/switch': (device, form) => {
    const switchNo = Number(form.get('key'));
    const value = Number(form.get('value'));
    return form.get('is_dimmer') === 'true'
      ? setDimmer(device, switchNo, value)
      : (value === 0 || value === 1) && setSwitch(device, switchNo, value === 1);
  },
  // A request for a position (2) does not contain its value, so the curtain stays where it is.
  'POST /api/curt': (device, form) =>
    form.get('key') === 'control' &&
    moveCurtain(device, curtainActions[form.get('value') ?? ''] ?? 'cart_stop'),
  // This form's body is not URL-encoded, nor is that of the settings.
  'POST /custom/ir': (device, _form, body, world) =>
    sendSignals(world, device, readFormSignals(body)),
  'GET /info': getDeviceStatus,
  'GET /config': getSettings,
  'POST /config': (device, _form, body) => {
    const { config } = (parseJson(body.replace(/^body=/, '')) ?? {}) as { config?: unknown };
    return applySettings(device, config) && { cs: device.cs, rn: '1', dn: device.wd_id, rT: '1' };
  },
  'GET /ping': ({ device_type, wd_id, wifi_hot_name }) => ({
    device: device_type,
    deviceId: wd_id,
    hostname: wifi_hot_name,
    cv: '2',
  }),
  'GET /scan_networks': (device) => {
    const isBlind = device.setup === 'blind';
    if (isBlind) device.setup = 'soon';
    return { networks: isBlind ? [] : visibleNetworks };
  },
};

/** The machine's external address if the simulator listens on all interfaces; otherwise `host`. */
export function findReachableAddress(host: string) {
  const addresses = Object.values(networkInterfaces()).flatMap((some) => some ?? []);
  const externalAddress = addresses.find(({ family, internal }) => family === 'IPv4' && !internal);
  return host === '0.0.0.0' && externalAddress ? externalAddress.address : host;
}

/** Starts the HTTP servers of the devices on the LAN. */
export async function startLan(platform: Platform, host: string) {
  const ip = findReachableAddress(host);
  const servers: Server[] = [];

  async function answer(request: IncomingMessage, response: ServerResponse) {
    const { searchParams } = new URL(request.url ?? '', 'http://device');
    const address = `${ip}:${request.socket.localPort}`;
    const devicesAtAddress = platform.world.devices.filter((device) => device.address === address);
    const device =
      devicesAtAddress.find(({ apikey }) => apikey === searchParams.get('apikey')) ??
      devicesAtAddress[0];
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
    const { method = '', url = '' } = request;
    const { status, record } = platform.requestDevice(device, method, url, await text(request));
    response.writeHead(status, { 'Content-Type': 'application/json' }).end(JSON.stringify(record));
  }

  platform.requestDevice = (device, method, url, body) => {
    const { pathname, searchParams } = new URL(url, 'http://device');
    const reply = (status: number, record: unknown) => {
      platform.addLogEntry('device', {
        device: device.wd_id,
        method,
        url,
        status,
        ...(body && { body }),
      });
      return { status, record };
    };
    const isConfigRequest = pathname === '/config';
    const now = platform.clock.now();
    if (device.access_point && isConfigRequest && !acceptsSettings(device, searchParams, now))
      return reply(403, { err: 'The device was already set up' });
    // On its own access point a device answers without a signature.
    if (!device.access_point && !isSigned(device, searchParams, now))
      return reply(401, { err: 'Wrong signature' });
    const handler = requestHandlers[`${method} ${pathname}`];
    if (!handler) return reply(404, { err: `There is no ${pathname}` });
    const wasOnAccessPoint = device.access_point;
    let result: boolean | object = false;
    const runHandler = () =>
      (result = handler(device, new URLSearchParams(body), body, platform.world));
    if (method === 'GET') runHandler();
    else platform.runCommand(device, '', runHandler);
    if (wasOnAccessPoint && !device.access_point) joinNetwork(platform, device);
    if (!result) return reply(400, { err: 'The device cannot do this' });
    return reply(
      200,
      typeof result === 'object' ? result : { ...device.state.switch, ...device.state.curt },
    );
  };

  async function listen() {
    const server = createServer((request, response) => {
      response.shouldKeepAlive = false;
      answer(request, response).catch(() => request.socket.destroy());
    });
    await new Promise<void>((done) => server.listen(0, host, done));
    return server;
  }

  /** Assigns every Wi-Fi device its address; it stays the same after a reset. */
  async function assignAddresses() {
    const onWifi = platform.world.devices.filter(
      ({ device_type }) => getDeviceType(device_type).on_wifi,
    );
    const missing = Math.min(onWifi.length, MAX_OWN_PORTS) - servers.length;
    servers.push(...(await Promise.all(Array.from({ length: Math.max(0, missing) }, listen))));
    onWifi.forEach((device, index) => {
      const { port } = servers[Math.min(index, MAX_OWN_PORTS - 1)]!.address() as AddressInfo;
      device.address = `${ip}:${port}`;
    });
  }
  await assignAddresses();
  platform.resetListeners.push(assignAddresses);
  return {
    close() {
      for (const server of servers) {
        server.close();
        server.closeAllConnections();
      }
    },
  };
}
