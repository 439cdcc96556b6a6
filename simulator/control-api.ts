/*
 * Lets tests and the panel look into the simulator and steer it over HTTP. The routes work
 * directly on the shared platform: they read its world and log, plan faults, switch the cloud,
 * broker and devices on or off, send device messages, move the clock and reset everything. Faults
 * planned here are used up by later requests to the cloud. The panel's own files are served from
 * here as well.
 */
import { readFile } from 'node:fs/promises';
import { Hono } from 'hono';
import { disconnectPhone } from './devices/bluetooth.ts';
import { resetLock, isLock } from './devices/lock.ts';
import { getReportTopic, encodeReport } from './devices/messages.ts';
import type { Fault, Platform } from './platform.ts';
import type { Phones } from './phones.ts';
import type { Device } from './world.ts';

/**
 * Omitted fields leave the current state unchanged. The keys of `devices` may be either of a
 * device's two ids.
 */
interface PowerRequest {
  cloud?: boolean;
  broker?: boolean;
  /** `access_point` puts a device back into set-up mode, like a long press on its button. */
  devices?: Record<
    string,
    Partial<
      Pick<Device, 'broker' | 'lan' | 'setup' | 'bluetooth' | 'confirms' | 'lock_trouble'>
    > & { access_point?: true }
  >;
}
/**
 * With a `topic`, the payload goes to that topic and `device` is ignored; otherwise `device` must
 * name an existing one.
 */
interface ReportRequest {
  device?: string;
  payload?: unknown;
  status?: string;
  topic?: string;
}

/**
 * The slash at the end matters: without it, `new URL(name, panelFolder)` would replace 'panel'
 * instead of looking inside it.
 */
const panelFolder = new URL('./panel/', import.meta.url);
const nobleFolder = new URL('../node_modules/@noble/', import.meta.url);
const panelFiles = { '': 'text/html', 'panel.js': 'text/javascript', 'panel.css': 'text/css' };

/** Copies a simulated report into the device's state, as far as the device has such state. */
function applyReport({ state }: Device, payload: unknown) {
  // `Object()` turns null into an empty object, so such a payload changes nothing. Relays are
  // taken out because they belong in `state.switch`, not at the top level.
  const { relays, ...reported } = Object(payload) as Record<string, unknown>;
  if (state.switch && Array.isArray(relays)) state.switch.relays = relays as number[];
  const currentState = state as Record<string, unknown>;
  for (const [part, value] of Object.entries(reported)) {
    // A report about one sensor leaves the others unchanged.
    if (part === 'sns') Object.assign(Object(currentState[part]), value);
    else if (part in currentState) currentState[part] = value;
  }
}

/** The interface for tests and the panel, mounted at /sim. */
export function createControlApi(platform: Platform, phones: Phones, dropBroker: () => void) {
  const app = new Hono();
  const findDevice = (id: unknown) =>
    platform.world.devices.find(({ wd_id, _id }) => wd_id === id || _id === id);

  /** Publishes a simulated device message; false if the device does not exist. */
  function publishReport({ device: id, payload, status, topic }: ReportRequest) {
    if (topic) {
      platform.publish(topic, typeof payload === 'string' ? payload : JSON.stringify(payload));
      return true;
    }
    const device = findDevice(id);
    if (!device) return false;
    // Sends only the retained message; the device's own `broker` state stays as it was. `/power`
    // changes that state.
    if (status !== undefined) platform.publish(`WU/${device.wd_id}/status`, String(status), true);
    if (payload === undefined) return true;
    // The state must be updated before `recordReadings`, which gets the device and not the
    // payload.
    applyReport(device, payload);
    // A text is sent unencoded, so that tests can also send messages that no device would produce.
    const message = typeof payload === 'string' ? payload : encodeReport(device, payload);
    platform.publish(getReportTopic(device), message);
    platform.recordReadings(device);
    return true;
  }

  for (const [name, type] of Object.entries(panelFiles)) {
    app.get(`/${name}`, async (c) =>
      c.body(await readFile(new URL(name || 'index.html', panelFolder)), 200, {
        'Content-Type': type,
      }),
    );
  }

  // Browsers cannot resolve package names: rewrite them to the route below.
  app.get('/crypto.js', async (c) => {
    const text = await readFile(new URL('crypto.js', panelFolder), 'utf8');
    return c.body(text.replaceAll('@noble/', './noble/'), 200, {
      'Content-Type': 'text/javascript',
    });
  });
  // Matches only .js files directly inside the two package folders, as the file name may not
  // contain a slash.
  app.get('/noble/:package{ciphers|hashes}/:file{\\w+\\.js}', async (c) => {
    const { package: folder, file } = c.req.param();
    const text = await readFile(new URL(`${folder}/${file}`, nobleFolder));
    return c.body(text, 200, { 'Content-Type': 'text/javascript' });
  });

  return app
    .get('/world', (c) => c.json(platform.world))
    .get('/log', (c) => {
      // `since` skips that many entries from the start, then `tail` keeps the last ones of the
      // rest: of 10 entries, `since=4&tail=2` returns the ninth and tenth.
      const { since = 0, tail = platform.log.length } = c.req.query();
      return c.json(platform.log.slice(Number(since)).slice(-Number(tail)));
    })
    .post('/fault', async (c) => {
      const fault = await c.req.json<Fault>();
      if (typeof fault.path !== 'string') return c.json({ err: 'path is needed' }, 400);
      platform.faults.push(fault);
      return c.json(fault);
    })
    .get('/power', (c) => c.json(platform.power))
    .post('/power', async (c) => {
      const { cloud, broker, devices = {} } = await c.req.json<PowerRequest>();
      // All ids are checked before anything changes, so a request with an unknown device has no
      // effect at all.
      const unknownId = Object.keys(devices).find((id) => !findDevice(id));
      if (unknownId) return c.json({ err: `There is no device ${unknownId}` }, 404);
      if (cloud !== undefined) platform.power.cloud = cloud;
      if (broker === false) dropBroker();
      // Must be worked out before the next line overwrites the old state. Only a change from off
      // to on counts, so a repeated `broker: true` does not make the devices report again.
      const isBrokerBack = broker === true && !platform.power.broker;
      if (broker !== undefined) platform.power.broker = broker;
      for (const [id, changes] of Object.entries(devices)) {
        const device = findDevice(id)!;
        if (changes.lan !== undefined) device.lan = changes.lan;
        if (changes.setup) device.setup = changes.setup;
        if (changes.access_point) device.access_point = true;
        if (changes.access_point && isLock(device)) resetLock(device);
        // Set-up mode takes a device offline, even if the same request says `broker: true`.
        const isOnline = changes.access_point ? false : changes.broker;
        if (isOnline !== undefined) platform.setConnected(device, isOnline);
        if (changes.confirms !== undefined) device.confirms = changes.confirms;
        if (changes.lock_trouble !== undefined) device.lock_trouble = changes.lock_trouble;
        // Skips the rest of the loop for this device, so steps that do not concern Bluetooth have
        // to stand above this line.
        if (changes.bluetooth === undefined) continue;
        device.bluetooth = changes.bluetooth;
        if (changes.bluetooth !== true) disconnectPhone(phones, device);
      }
      // After the broker is back, devices report what changed meanwhile.
      if (isBrokerBack) for (const device of platform.world.devices) platform.report(device);
      return c.json(platform.power);
    })
    .post('/report', async (c) => {
      const reports = [await c.req.json<ReportRequest | ReportRequest[]>()].flat();
      // The filter also does the publishing: reports for known devices are sent even if others in
      // the list fail, and the 404 names only the unknown ones.
      const unknownDevices = reports
        .filter((request) => !publishReport(request))
        .map(({ device }) => device);
      return unknownDevices.length
        ? c.json({ err: `There is no device ${unknownDevices.join()}` }, 404)
        : c.json({});
    })
    .get('/phone', (c) => c.json(phones.getState(c.req.query('phone') ?? 'phone')))
    .post('/phone', async (c) => c.json(phones.simulate(await c.req.json())))
    .post('/clock', async (c) => {
      const { advanceMs } = await c.req.json<{ advanceMs: number }>();
      // Written as a negation so that a missing value is refused too, since comparing undefined
      // with 0 gives false. 0 is allowed and runs the tasks that are already due.
      if (!(advanceMs >= 0)) return c.json({ err: 'advanceMs is needed' }, 400);
      // Due tasks start before this returns, so workflows whose delay has passed have been run by
      // the time the answer is sent.
      platform.clock.advance(advanceMs);
      return c.json({ now: platform.clock.now() });
    })
    .post('/reset', async (c) => {
      // A request without a JSON body resets to a world with 0 for both numbers.
      const { devices, boxed } = await c.req
        .json<{ devices?: number; boxed?: number }>()
        .catch(() => ({ devices: 0, boxed: 0 }));
      await platform.reset(devices, boxed);
      return c.json({ devices: platform.world.devices.length });
    })
    .all('*', (c) => c.json({ err: `There is no ${c.req.method} ${c.req.path}` }, 404));
}
