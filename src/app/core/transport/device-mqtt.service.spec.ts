/*
 * Tests the device service and its broker connection against an Aedes broker in the same process;
 * only environment, storage, app lifecycle and network are replaced. `beforeEach` sets up a new
 * broker and service, and `connect` brings the device "lamp" to a subscribed and pinged state.
 * What the app sends ends up in `broker.published`, what it tells its screens in `messages`. Both
 * arrive asynchronously, so the tests poll with `eventually`, and several stop the timers before
 * they connect.
 */
import { TestBed } from '@angular/core/testing';
import { Aedes } from 'aedes';
import { createServer } from 'node:http';
import { AddressInfo } from 'node:net';
import { createWebSocketStream, WebSocket as NodeWebSocket, WebSocketServer } from 'ws';
import { AppLifecycle } from '../../platform/app-lifecycle/app-lifecycle';
import { Network } from '../../platform/network/network';
import { ENVIRONMENT } from '../brand/environment';
import { EventsService } from '../events.service';
import { DeviceMessage } from '../model/device-message';
import { LocalService } from '../storage/local.service';
import { BrokerConnection } from './broker-connection';
import { DeviceMqttService } from './device-mqtt.service';

vi.stubGlobal('WebSocket', NodeWebSocket);
// `eventually` gives up after about 5000 pauses of 5 ms, at least 25 s. The limit of a test has to
// be longer, or a generic timeout would hide the assertion that failed.
vi.setConfig({ testTimeout: 60_000 });

/**
 * Taken before a test installs fake timers. With the faked function, the pauses of `eventually`
 * would wait for a clock that it does not advance.
 */
const realTimeout = setTimeout;
/**
 * Retries `check` until it passes. Fake timers do not advance in the meantime, except for timeouts
 * of 0 ms.
 */
async function eventually(check: () => void) {
  for (let attempt = 0; ; attempt++) {
    if (vi.isFakeTimers()) vi.advanceTimersByTime(0);
    try {
      return check();
    } catch (missing) {
      if (attempt > 5000) throw missing;
    }
    await new Promise((done) => realTimeout(done, 5));
  }
}

/**
 * A real broker that accepts the password "new" and records published messages. It disconnects
 * clients that publish to the device "gone" and confirms nothing while `isBusy`.
 */
async function startBroker() {
  const broker = await Aedes.createBroker();
  const published: string[] = [];
  const state = { isBusy: false, heldPackets: 0, logins: 0 };
  broker.authenticate = (_client, _user, password, done) => {
    state.logins++;
    done(null, String(password) === 'new');
  };
  broker.authorizePublish = (_client, { topic }, done) => {
    if (state.isBusy) state.heldPackets++;
    else done(topic.includes('gone') ? new Error('Not a device of this home') : null);
  };
  broker.on('publish', ({ topic, payload }, client) => {
    // The broker's own messages, such as those sent with `publish` below, come without a client.
    // Leaving them out keeps the list to what the app sent.
    if (client) published.push(`${topic} ${String(payload)}`);
  });
  const server = createServer();
  const sockets = new WebSocketServer({ server }).on('connection', (socket, request) =>
    broker.handle(
      createWebSocketStream(socket).on('error', () => undefined),
      request,
    ),
  );
  await new Promise<void>((listening) => server.listen(0, '127.0.0.1', listening));
  return {
    published,
    state,
    port: (server.address() as AddressInfo).port,
    publish: (topic: string, message: unknown, retain = false) => {
      const payload = typeof message === 'string' ? message : JSON.stringify(message);
      const packet = { cmd: 'publish', topic, payload, retain, qos: 1, dup: false } as const;
      return new Promise<void>((done) => broker.publish(packet, () => done()));
    },
    dropConnections: () => sockets.clients.forEach((socket) => socket.terminate()),
    stop: () => {
      broker.close();
      server.close();
    },
  };
}

describe('DeviceMqttService', () => {
  let broker: Awaited<ReturnType<typeof startBroker>>;
  let mqtt: DeviceMqttService;
  let messages: DeviceMessage[];
  let isDemoUser: boolean;
  let wake: () => void;
  const whenConnected = () => eventually(() => expect(mqtt.mqttClosed()).toBe(false));
  const receives = (message: object) =>
    eventually(() => expect(messages).toContainEqual(expect.objectContaining(message)));
  const nextEvent = (topic: 'broker-connected' | 'broker-refusal') =>
    new Promise<void>((done) => TestBed.inject(EventsService).subscribe(topic, done));
  const report = (message: unknown) => broker.publish('WU/lamp/home/ping/get', message);

  beforeEach(async () => {
    broker = await startBroker();
    isDemoUser = false;
    messages = [];
    const { port: MQTT_PORT } = broker;
    const local = {
      isDemoUser: () => isDemoUser,
      getCurrentHome: () => 'home',
      getUser: () => ({ _id: 'user' }),
    };
    TestBed.configureTestingModule({
      providers: [
        {
          provide: ENVIRONMENT,
          useValue: { MQTT_HOST: '127.0.0.1', MQTT_PORT, MQTT_PATH: '/mqtt' },
        },
        { provide: LocalService, useValue: local },
        {
          provide: AppLifecycle,
          useValue: { onResume: (handler: () => void) => (wake = handler) },
        },
        { provide: Network, useValue: { onChange: () => undefined } },
      ],
    });
    mqtt = TestBed.inject(DeviceMqttService);
    // Reads the variable `messages` each time, so a test may replace the array to forget earlier
    // messages. `broker.published` is shared with the broker's handler and has to be emptied in
    // place.
    TestBed.inject(EventsService).subscribe('_mqt', (message) => messages.push(message));
  });

  afterEach(() => {
    // Comes first, as it drops the credentials and clears the retry timer: otherwise the stopping
    // broker could set off a reconnection. That timer may be a fake one, so the real timers return
    // last.
    mqtt.disconnect();
    broker.stop();
    vi.useRealTimers();
  });

  async function connect() {
    mqtt.connect('home', 'new');
    await whenConnected();
    mqtt.subscribeDevicesForStatus('lamp');
    mqtt.subscribeMqttExtra({ wd_id: 'lamp' }, 'WU/DEVICE_ID/report');
    mqtt.unsafePublish('lamp');
    await eventually(() => expect(broker.published).toContain('WU/lamp/home/ping/set a'));
  }

  /**
   * Reconnections and the time limit for stable connections wait until the test advances the time.
   */
  const stopTime = () => vi.useFakeTimers({ toFake: ['setTimeout', 'clearTimeout'] });

  it('restores all subscriptions after a disconnection and pings the devices again', async () => {
    // Set before connecting, so that the 5 s after which a connection counts as stable do not
    // pass. The drop is then a first failure, with a retry due after 500 ms.
    stopTime();
    await connect();
    broker.published.length = 0;
    broker.dropConnections();
    await eventually(() => expect(mqtt.mqttClosed()).toBe(true));
    vi.advanceTimersByTime(500);
    await whenConnected();
    await eventually(() => expect(broker.published).toEqual(['WU/lamp/home/ping/set a']));
    messages = [];
    await broker.publish('WU/lamp/status', '1', true);
    await report({ relays: [1] });
    await broker.publish('WU/lamp/report', { p: 0 });
    await broker.publish('OP/user/notification', { ev: 'COMMENT_ON_TICKET', ticket_id: '7' });
    await receives({ ticket_id: '7' });
    // The messages about the lamp carry the same data object, which later reports change in place.
    // Even the first one, published before any report, therefore shows relays and power by the
    // time of the comparison; it only lacks `receivedMs`.
    const data = { switch: { relays: [1] }, power: 0, other: {} };
    const receivedMs = expect.any(Number) as number;
    expect(messages).toEqual([
      { device_id: 'lamp', status: 1, data },
      { device_id: 'lamp', status: 1, data, receivedMs },
      { device_id: 'lamp', status: 1, data, receivedMs },
      { ev: 'COMMENT_ON_TICKET', ticket_id: '7' },
    ]);
  });

  const reconnectTriggers = {
    'the phone wakes': () => wake(),
    'the cloud answers again': () =>
      TestBed.inject(EventsService).publish('wubo_internet', 'online'),
  };
  // The clock stands still, so the retry planned for 500 ms later cannot run and only the trigger
  // can bring the connection back.
  it.each(Object.entries(reconnectTriggers))('reconnects at once when %s', async (_, sign) => {
    stopTime();
    await connect();
    // The refusal is published after the state has become CLOSED. Waiting for it matters, as the
    // sign from the cloud is ignored in any other state.
    const lost = nextEvent('broker-refusal');
    broker.dropConnections();
    await lost;
    const back = nextEvent('broker-connected');
    sign();
    await back;
  });

  it('reports a rejected password and connects with a new one', async () => {
    vi.spyOn(console, 'warn').mockReturnValue(undefined);
    const refused = vi.fn();
    TestBed.inject(EventsService).subscribe('broker-refusal', refused);
    mqtt.connect('home', 'old');
    await eventually(() => expect(refused).toHaveBeenCalled());
    expect(mqtt.mqttClosed()).toBe(true);
    mqtt.connect('home', 'new');
    await whenConnected();
  });

  it('retries more and more slowly for a device of another home, until it is removed', async () => {
    const refused = vi.fn();
    TestBed.inject(EventsService).subscribe('broker-refusal', refused);
    const { state } = broker;
    stopTime();
    await connect();
    mqtt.subscribeDevicesForStatus('gone');
    // The broker disconnects the app for this ping. `subscribeAll` repeats it after each
    // reconnection, so the retries end in refusals too.
    mqtt.unsafePublish('gone');
    // The pause is 500 ms times 2 to the power of the earlier failures: 500, 1000, 2000. In the
    // first round there is still 1 login after 499 ms, and the second comes at 500 ms. No
    // connection lasts the 5 s that would reset the count.
    for (const [at, pauseMs] of [500, 1000, 2000].entries()) {
      await eventually(() => expect(refused).toHaveBeenCalledTimes(at + 1));
      vi.advanceTimersByTime(pauseMs - 1);
      expect(mqtt.mqttClosed()).toBe(true);
      expect(state.logins).toBe(at + 1);
      vi.advanceTimersByTime(1);
      await eventually(() => expect(state.logins).toBe(at + 2));
    }
    await eventually(() => expect(refused).toHaveBeenCalledTimes(4));

    // The refused ping could still be among the unconfirmed messages. These are dropped from the
    // second failure in a row on, so the next connection does not send it again.
    expect(mqtt.removeOthers(['lamp'])).toBe(true);
    expect(mqtt.removeOthers(['lamp', 'new'])).toBe(false);
    broker.published.length = 0;
    wake();
    await eventually(() => expect(broker.published).toEqual(['WU/lamp/home/ping/set a']));
    // The broker refuses pings to "gone" before it would record them, so the list above cannot
    // show one. A report that still arrives shows that the connection was not ended again.
    await report({ relays: [1] });
    await receives({ device_id: 'lamp' });
    expect(state.logins).toBe(5);
  });

  it('does not ping a device that was removed while connecting', async () => {
    // The microtask runs after `subscribeAll` has listed the devices but before the broker
    // confirms the topics. So "gone" is in that list, and only the second look at the
    // subscriptions keeps it from being pinged.
    const forget = () => queueMicrotask(() => mqtt.removeOthers(['lamp']));
    TestBed.inject(EventsService).subscribe('broker-connected', forget);
    for (const device of ['gone', 'lamp']) mqtt.unsafePublish(device);
    mqtt.connect('home', 'new');
    await eventually(() => expect(broker.published).toEqual(['WU/lamp/home/ping/set a']));
    expect(broker.state.logins).toBe(1);
  });

  it('publishes unconfirmed messages again after a reconnection', async () => {
    await connect();
    broker.state.isBusy = true;
    TestBed.inject(BrokerConnection).publish('WU/lamp/note', 'once', { qos: 1, retain: false });
    await eventually(() => expect(broker.state.heldPackets).toBe(1));
    // Has to precede the drop, or the broker would hold back the repeated message as well. This is
    // the first failure in a row, so the unconfirmed messages are kept.
    broker.state.isBusy = false;
    broker.dropConnections();
    await eventually(() => expect(broker.published).toContain('WU/lamp/note once'));
  });

  it('distinguishes the status topic from received reports', async () => {
    await connect();
    // A report lifts status 2 to 3 but leaves 1 as it is; a status text other than 1 gives 2. Odd
    // numbers count as reachable, so 1 and 3 give true and 2 gives false.
    const steps: [topic: string, message: unknown, status: number, reachable: boolean][] = [
      ['status', '0', 2, false],
      ['home/ping/get', { relays: [0] }, 3, true],
      ['status', '1', 1, true],
      ['home/ping/get', { relays: [1] }, 1, true],
      ['status', 'gone', 2, false],
    ];
    expect(mqtt.whatsMyStatus('lamp')).toBe(false);
    for (const [topic, message, status, reachable] of steps) {
      messages = [];
      await broker.publish(`WU/lamp/${topic}`, message);
      await receives({ device_id: 'lamp', status });
      expect(mqtt.whatsMyStatus('lamp')).toBe(reachable);
    }
  });

  it('ignores invalid messages', async () => {
    vi.spyOn(console, 'warn').mockReturnValue(undefined);
    await connect();
    await report({ relays: [1, 0], p: 5 });
    const known = { status: 3, data: { switch: { relays: [1, 0] }, power: 5, other: {} } };
    await receives(known);
    const garbage = ['{"relays":', '[1]', '7', 'null', '""', 'x'.repeat(1_000_000), ''];
    for (const text of garbage) await report(text);
    await report({
      relays: 'on',
      switch: [],
      power: 'much',
      sns: { temp: 3 },
      color: 1,
      curt: null,
    });
    await broker.publish('OP/user/notification', '[{}]');
    // The id is removed from messages on this topic. If it were passed on, status 2 for "lamp"
    // would fail the last check.
    await broker.publish('OP/user/notification', { device_id: 'lamp', status: 2, data: {} });
    await broker.publish('WU/unknown/home/ping/get', 'garbage');
    // Serves as an end mark: once its field shows up under `other`, the messages before it have
    // been handled, and the old relays and power must still be there.
    await report({ last: true });
    await receives({ data: { ...known.data, other: { last: true } } });
    const spoken = messages.filter(({ device_id }) => device_id);
    expect(spoken.every(({ device_id, status }) => device_id === 'lamp' && status === 3)).toBe(
      true,
    );
  });

  it("decrypts reports with the device's key", async () => {
    await connect();
    mqtt.unsafePublish('lamp', '000102030405060708090a0b0c0d0e0f');
    // openssl enc -aes-128-cbc -nopad -K 000102030405060708090a0b0c0d0e0f -iv 0f0e0d0c0b0a09080706050403020100
    await report({
      payload: 'uijxIHvLs84ZXUx23CSjpx/E1UT6q6Ii1lIDISGdNeY=',
      meta: 'Dw4NDAsKCQgHBgUEAwIBAA==',
    });
    await receives({ data: { switch: { relays: [1, 0] }, power: 42, other: {} } });
  });

  it('publishes events and stores the state that comes with them', async () => {
    await connect();
    await report({ ev: { name: 'CFG_RCVD', val: '1' }, relays: [1], rssi: -60 });
    await receives({ data: { switch: { relays: [1] } } });
    // A report with an event sets neither the status nor the time of the last report, so both
    // messages have no status, although the relays were stored.
    expect(messages).toEqual([
      { device_id: 'lamp', ev: { name: 'CFG_RCVD', val: '1' }, status: undefined },
      { device_id: 'lamp', data: { switch: { relays: [1] } }, status: undefined },
    ]);
  });

  describe('requesting a report', () => {
    // A report up to 10 s old is answered from memory, and so is status 1 with `respect`, whatever
    // the age; `force` overrides both. `asks` tells whether the broker gets a ping instead.
    const cases: [
      what: string,
      seconds: number,
      status: string,
      respect: boolean,
      force: boolean,
      asks: boolean,
    ][] = [
      ['5 s after a report', 5, '0', false, false, false],
      ['11 s after a report', 11, '0', false, false, true],
      ['by force', 5, '1', true, true, true],
      ['that is present', 11, '1', true, false, false],
      ['that is absent', 11, '0', true, false, true],
    ];
    it.each(cases)('%s', async (_what, seconds, status, respect, force, asks) => {
      await connect();
      mqtt.savePubTopics({ wd_id: 'lamp' }, 'WU/DEVICE_ID/ask,WU/DEVICE_ID/too');
      await report({ relays: [1] });
      await broker.publish('WU/lamp/status', status);
      await receives({
        status: status === '1' ? 1 : 2,
        data: { switch: { relays: [1] }, other: {} },
      });
      messages = [];
      broker.published.length = 0;
      const nowMs = performance.now();
      vi.spyOn(performance, 'now').mockImplementation(() => nowMs + seconds * 1000);
      // The phone's clock may be set back.
      vi.useFakeTimers({ toFake: ['Date'], now: 0 });
      mqtt.unsafePublish('lamp', null, null, respect, force);
      if (asks)
        await eventually(() =>
          expect(broker.published).toEqual(['WU/lamp/ask a', 'WU/lamp/too a']),
        );
      else await receives({ device_id: 'lamp', data: { switch: { relays: [1] }, other: {} } });
      expect(messages.length + broker.published.length).toBe(asks ? 2 : 1);
    });
  });

  it('assumes the state of a switch command until the device reports', async () => {
    await connect();
    await report({ relays: [0, 0] });
    await receives({ status: 3 });
    const command = { device: 'lamp', userdevice: '', switch_no: '2', key: 1, mobId: '', id: '' };
    // Switch 2 is index 1, so [0, 0] becomes [0, 1]. The change itself publishes nothing; the last
    // message shows it because it holds the stored data object.
    mqtt.updateSwitch({ ...command, act_type: 'switch', switch_state: 1 });
    mqtt.updateSwitch({ ...command, act_type: 'regulate', dimm_value: 60 });
    expect(messages.at(-1)).toMatchObject({ data: { switch: { relays: [0, 1] } } });
  });

  it('simulates an online device for the demo account, without a broker', () => {
    isDemoUser = true;
    // Does nothing for the demo account. The later request is answered synchronously, so this test
    // needs no `eventually`.
    mqtt.connect('home', 'new');
    mqtt.subscribeDevicesForStatus('lamp');
    expect(mqtt.mqttClosed()).toBe(false);
    expect(mqtt.unsafePublish('lamp')).toBe(true);
    expect(messages).toEqual([{ status: 1, data: { switch: { relays: [] } }, device_id: 'lamp' }]);
    expect(mqtt.whatsMyStatus('lamp')).toBe(true);
  });
});
