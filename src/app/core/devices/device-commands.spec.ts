/*
 * Tests how commands to switches, dimmers and curtains travel over cloud, LAN and text message,
 * and what the screen shows meanwhile. `fetch`, the LAN client and the alerts are replaced by
 * stubs that record what passes through them in `sent`, `bodies` and `shown`; the tests steer the
 * replies through `cloud`, `lan`, `devices` and `cloudDelayMs`. `open` must run before a command,
 * since it creates the screen and its commands. Time is faked, so responses, fallbacks and
 * timeouts happen only while `passTime` runs, and reports from the broker are published by hand.
 */
import { TestBed } from '@angular/core/testing';
import type { AlertButton } from '@ionic/angular';
import { AlertController } from '@ionic/angular/alert-controller';
import { passTime, TestSimulatorLink } from '../../../test-providers';
import { LanHttp, LanRequest } from '../../platform/lan-http/lan-http';
import { Sound } from '../../platform/sound/sound';
import { Say } from '../dialogs/say.service';
import { EventsService } from '../events.service';
import { DeviceMessage } from '../model/device-message';
import { DeviceMqttService } from '../transport/device-mqtt.service';
import { OfflineBuffer } from '../transport/offline-buffer.service';
import { Err, Ok } from '../model/http-error';
import { tapNow } from '../rest/write';
import { LocalService } from '../storage/local.service';
import { DeviceCommands } from './device-commands';
import { ScreenDevices } from './screen-devices';
import { LiveSwitch } from './live-device';
import { screenRules } from './screen-rules';

type Screen = keyof typeof screenRules;
type Reply = { status: number; body?: unknown } | undefined;

const secondMs = 1000;

describe('DeviceCommands', () => {
  /** Requests that left the phone: paths of the cloud, or method, path and body on the LAN. */
  let sent: string[];
  // Holds the bodies of cloud requests only, in the order they were sent. A request without a
  // body, such as the one for the addresses, adds an empty object, which is why some tests look at
  // the first two entries only.
  let bodies: Record<string, unknown>[];
  let shown: { header: string; buttons: AlertButton[] }[];
  /** Undefined for no response. */
  let cloud: () => Reply;
  /** The response with the home's devices. */
  let devices: Reply;
  let lan: (request: LanRequest) => Reply;
  let cloudDelayMs: number;
  let screen: ScreenDevices;
  let deviceCommands: DeviceCommands;
  /** Requests to the cloud that were aborted before their response. */
  let aborted: string[];
  const retry = vi.fn();

  beforeEach(() => {
    // A fixed start makes the time stamp in a command's `key` predictable; the dimmer test
    // compares it.
    vi.useFakeTimers({ now: 1_750_000_000_000 });
    localStorage.clear();
    sent = [];
    bodies = [];
    shown = [];
    aborted = [];
    cloudDelayMs = 10;
    cloud = () => ({ status: 200, body: { status: 1 } });
    devices = { status: 500 };
    lan = () => ({ status: 200, body: { relays: [1, 0] } });
    vi.stubGlobal('fetch', async (url: string, { body, signal }: RequestInit) => {
      const path = url.split('/api/v1/')[1]!;
      // The device list is answered at once and not recorded, so that checking whether a lamp
      // still exists does not disturb the expectations on `sent`.
      if (path.includes('mydevices'))
        return new Response(JSON.stringify(devices?.body), { status: devices!.status });
      sent.push(path.split('?')[0]!);
      bodies.push(JSON.parse((body as string | undefined) ?? '{}'));
      // The delay is read when the request starts, so a test can let one request hang and then
      // lower `cloudDelayMs` for the next. Address requests keep their 10 ms even while commands
      // hang.
      const delayMs = path.includes('get_ips') ? 10 : cloudDelayMs;
      await new Promise((done, fail) => {
        const answered = setTimeout(() => {
          // Without this, ending a command after its response would still run `abort` and list an
          // answered request as aborted.
          signal?.removeEventListener('abort', abort);
          done(undefined);
        }, delayMs);
        const abort = () => {
          clearTimeout(answered);
          aborted.push(path);
          fail(new Error('Aborted'));
        };
        signal?.addEventListener('abort', abort);
      });
      // The reply is chosen after the delay, so a test may still change `cloud` while a request is
      // under way.
      const reply = path.includes('get_ips')
        ? { status: 200, body: { lamp: '10.0.0.7' } }
        : cloud();
      // `fetch` rejects with a TypeError when there is no connection, whereas an HTTP error such
      // as 503 resolves normally. An undefined reply therefore stands for an unreachable cloud.
      if (!reply) throw new TypeError('Failed to fetch');
      return new Response(JSON.stringify(reply.body), { status: reply.status });
    });
    const request = async (asked: LanRequest) => {
      // Recorded before the reply is known, so requests that get no answer are listed too. `trim`
      // removes the blank that a GET without a body would leave at the end.
      sent.push(`${asked.method} ${new URL(asked.url).pathname} ${asked.body ?? ''}`.trim());
      await new Promise((done) => setTimeout(done, 10));
      const reply = lan(asked);
      if (!reply) throw new Error('No answer');
      return { status: reply.status, body: JSON.stringify(reply.body) };
    };
    // Nothing is displayed: the alert is kept with its buttons, and a test presses one by calling
    // its handler.
    const create = async (alert: { header: string; buttons: AlertButton[] }) => {
      shown.push(alert);
      return { present: async () => undefined, onDidDismiss: async () => ({}) };
    };
    TestBed.configureTestingModule({
      providers: [
        { provide: LanHttp, useValue: { request } },
        { provide: Sound, useValue: { load: () => undefined, play: async () => undefined } },
        { provide: AlertController, useValue: { create } },
        {
          provide: OfflineBuffer,
          useValue: {
            append: async ({ device }: { device: string }) => sent.push(`buffered ${device}`),
            // Posts one made-up body through the real cloud request, so an upload shows up in
            // `sent` as `deviceevents/offline_sync` and fails or succeeds with `cloud`.
            upload: (post: (body: object, ok: Ok, err: Err) => void) =>
              new Promise((ok, err) => post({ actions: ['all buffered commands'] }, ok, err)),
          },
        },
      ],
    });
    localStorage.setItem('wubo_internet', 'online');
    localStorage.setItem('current_home', 'home');
    void TestBed.inject(LocalService).setToken('token');
    // With the broker connected, a device's own flags decide the way. A lost connection would make
    // the LAN come first; the test for that case overrides this.
    vi.spyOn(TestBed.inject(DeviceMqttService), 'mqttClosed').mockReturnValue(false);
    vi.spyOn(console, 'info').mockReturnValue(undefined);
  });
  afterEach(() => {
    vi.useRealTimers();
    vi.unstubAllGlobals();
  });

  /** A screen with one board: a switch, a dimmer with five steps and a two-button switch. */
  function open(name: Screen, heard: boolean, answers = false): LiveSwitch {
    // Both classes are created with `new`, and the services in this code are fetched with
    // `inject()`, which works only inside an injection context.
    TestBed.runInInjectionContext(() => {
      screen = new ScreenDevices(screenRules[name]);
      deviceCommands = new DeviceCommands(screen, name === 'room' ? retry : undefined);
    });
    const types = ['toggle', 'regulator', 'dual'] as const;
    const switches = types.map((switch_type, at) => ({
      _id: `switches_kitchen_id${at + 1}`,
      switch_no: at + 1,
      switch_type,
      UDid: 'record',
    }));
    // The name `lamp` is also the key in the stubbed address response, so a search can find the
    // board at that address.
    const info = { wifi_local_name: 'lamp', apikey: 'key', apiSecret: 'secret' };
    screen.set([{ id: 'board', recordId: 'record', name: 'Board', info, switches }]);
    // A device that counts as online on the LAN needs a known address, or the request could not be
    // sent. Otherwise the address has to come from the cloud first.
    if (answers) TestBed.inject(LocalService).setLocalIp('lamp', '10.0.0.7');
    screen.find('board')!.isOnlineViaBroker.set(heard);
    screen.find('board')!.isOnlineViaLan.set(answers);
    return screen.findSwitch('board', 1)!;
  }
  const publish = (message: DeviceMessage) =>
    TestBed.inject(EventsService).publish('_mqt', message);
  // The values follow the switch numbers: `reportRelays(0, 0, 1)` says that only the third switch
  // is on, and `reportRelays(1)` speaks of the first one alone.
  const reportRelays = (...relays: number[]) =>
    publish({ device_id: 'board', status: 1, data: { switch: { relays } } });

  const viaCloud = ['deviceevents/switch'];
  const viaLan = 'POST /api/switch key=1&value=1';
  // A search first asks the cloud for the addresses, then asks the device for its state, and only
  // then sends the command.
  const viaLanAfterSearch = ['userdevices/get_ips', 'GET /api/switch', viaLan];
  // A command sent over the LAN is stored first and then uploaded. Without internet only the first
  // step happens, as in the row with code `011`.
  const history = ['buffered board', 'deviceevents/offline_sync'];
  // The digits of `code` stand for internet, online via the broker and online on the LAN. `100`
  // means internet but a device seen nowhere, so it is searched for. In `-111` the internet status
  // is not known yet: nothing is sent and no alert appears.
  const transports: [
    Screen,
    code: string,
    preferLocal: boolean,
    sent: string[],
    alerts: string[],
  ][] = [
    ['dashboard', '110', false, viaCloud, []],
    ['rooms', '111', false, viaCloud, []],
    ['room', '111', true, [viaLan, ...history], []],
    ['room', '011', false, [viaLan, 'buffered board'], []],
    ['rooms', '100', false, [...viaLanAfterSearch, ...history], []],
    ['dashboard', '100', false, [...viaLanAfterSearch, ...history], []],
    ['room', '010', false, [], ['common.unableToCommunicate']],
    ['rooms', '-111', false, [], []],
  ];
  it.each(transports)(
    '%s: %s (LAN preferred: %s) sends %j',
    async (screen, code, prefer, ...all) => {
      // Splits before the last two characters and before the last one, so that the first part may
      // be longer than one: `110` gives 1, 1, 0 and `-111` gives -1, 1, 1. As -1 is not in the
      // table below, the stored status becomes empty.
      const [internet = '', heard, answers] = code.split(/(?=.{2}$)|(?=.$)/);
      const status = { '1': 'online', '0': 'offline' }[internet];
      localStorage.setItem('wubo_internet', status ?? '');
      TestBed.inject(LocalService).setUseOfflineMode(prefer);
      // The lamp says it is off when it is asked during a search, and on after the command. A
      // search alone can thus not pass for a successful switch.
      lan = ({ method }) => ({ status: 200, body: { relays: [method === 'GET' ? 0 : 1] } });
      const liveSwitch = open(screen, heard === '1', answers === '1');
      deviceCommands.toggle(liveSwitch);
      await passTime(secondMs);
      expect([sent, shown.map(({ header }) => header)]).toEqual(all);
    },
  );

  // After 1 s the search still runs and the tile stays busy; by 4 s it has been given up. The
  // command itself was never sent, so the switch shows off again and exactly one alert explains
  // why.
  it('searches for an unreachable device, then explains and ends the busy state', async () => {
    lan = () => undefined;
    const liveSwitch = open('dashboard', false);
    deviceCommands.toggle(liveSwitch);
    await passTime(secondMs);
    expect(liveSwitch.busy()).toBe(true);
    await passTime(3 * secondMs);
    expect(sent).toEqual(['userdevices/get_ips', 'GET /api/switch']);
    expect([liveSwitch.busy(), liveSwitch.on(), shown.length]).toEqual([false, false, 1]);
  });

  // The second and third calls come while the dimmer is busy and are dropped, which leaves a
  // single body. Step 5 of 5 is sent as 99, and of the switch's long id only the last part, `id2`,
  // reaches the cloud.
  it('sends per cent to a dimmer, with the switch’s id in the cloud', async () => {
    open('room', true);
    const dimmer = screen.findSwitch('board', 2)!;
    deviceCommands.dim(dimmer, 5);
    deviceCommands.dim(dimmer, 1);
    deviceCommands.toggle(dimmer, true);
    await passTime(secondMs);
    const common = { device: 'board', userdevice: 'record', switch_no: '2', id: 'id2' };
    const made = { key: 1_750_000_000_000, mobId: expect.stringMatching(/^\d{8}$/) };
    expect(bodies).toEqual([{ ...common, ...made, act_type: 'regulate', dimm_value: 99 }]);
  });

  type Step = [what: string, on: boolean, busy: boolean];
  // The screens differ in what the cloud's acceptance means. The dashboard shows the new state and
  // frees the tile, `rooms` shows it but stays busy, and `room` shows nothing until the device
  // reports. Where a report came first, a later acceptance must not overwrite it: after on and
  // off, the switch stays off.
  const courses: [Screen, course: string, ...Step[]][] = [
    ['dashboard', 'accepted', ['accepted', true, false], ['timeout', true, false]],
    ['rooms', 'accepted', ['accepted', true, true], ['timeout', true, false]],
    ['room', 'accepted', ['accepted', false, true], ['timeout', false, false]],
    ['room', 'accepted, reported', ['accepted', false, true], ['on', true, false]],
    [
      'rooms',
      'reported, undone, accepted',
      ['on', true, false],
      ['off', false, false],
      ['accepted', false, false],
    ],
    [
      'dashboard',
      'reported before the command took effect, then on, undone, accepted',
      ['off', false, false],
      ['on', true, false],
      ['off', false, false],
      ['accepted', false, false],
    ],
    ['dashboard', 'refused', ['refused', false, false]],
  ];
  it.each(courses)(
    '%s: %s: the switch ends with the real state',
    async (screen, _course, ...steps) => {
      cloudDelayMs = secondMs;
      if (steps[0]![0] === 'refused') cloud = () => ({ status: 400, body: {} });
      const liveSwitch = open(screen, true);
      deviceCommands.toggle(liveSwitch);
      for (const [what, ...expected] of steps) {
        // Reports arrive at once, while the other steps let time pass: 1 s is just the delay of
        // the cloud's response, and 20 s takes the command past its timeout.
        if (what === 'on' || what === 'off') reportRelays(what === 'on' ? 1 : 0);
        else await passTime(what === 'timeout' ? 20 * secondMs : secondMs);
        expect([liveSwitch.on(), liveSwitch.busy()], what).toEqual(expected);
      }
      expect(sent.filter((path) => viaCloud.includes(path))).toHaveLength(1);
    },
  );

  // Even `room`, which otherwise waits for a report, takes the cloud's word here. The counts cover
  // the board's three switches: one is on now, and the other two must still be off.
  it.each(['dashboard', 'rooms', 'room'] as const)(
    '%s: shows the demo user what the cloud accepted, and leaves the other switches as they were',
    async (name) => {
      vi.spyOn(TestBed.inject(LocalService), 'isDemoUser').mockReturnValue(true);
      const liveSwitch = open(name, true);
      deviceCommands.toggle(liveSwitch);
      await passTime(secondMs);
      expect([liveSwitch.on(), liveSwitch.busy()]).toEqual([true, false]);
      expect(screen.counts()).toEqual({ on: 1, off: 2, unreachable: 0 });
    },
  );

  // The first command is confirmed at 5 s, so nothing may appear when its 20 s are over; the check
  // is at 21 s. The second one starts at 5 s and is still unconfirmed at 25 s, which the check at
  // 26 s sees. The plain switch times out as well but causes no alert, and the two-button switch
  // keeps its reported state.
  it('warns after 20 s when a two-button switch has not confirmed its command', async () => {
    const liveSwitch = open('room', true);
    const dual = screen.findSwitch('board', 3)!;
    deviceCommands.toggle(dual, true);
    await passTime(5 * secondMs);
    reportRelays(0, 0, 1);
    deviceCommands.toggle(dual, false);
    deviceCommands.toggle(liveSwitch, true);
    await passTime(16 * secondMs);
    expect(shown).toEqual([]);
    await passTime(5 * secondMs);
    expect(shown.map(({ header }) => header)).toEqual(['DeviceCommands.unconfirmed']);
    expect([dual.on(), dual.busy()]).toEqual([true, false]);
  });

  // Without a phone number the alert's second button retries. Once the number is there, the same
  // tap offers a text message instead, and nothing goes over cloud or LAN.
  it('offers a text message for a device with a SIM card, and to retry for others', async () => {
    const phone = TestBed.inject(TestSimulatorLink);
    const liveSwitch = open('room', false);
    localStorage.setItem('wubo_internet', 'offline');
    deviceCommands.toggle(liveSwitch);
    await passTime(100);
    void (shown[0]!.buttons[1]!.handler as () => void)();
    expect(retry).toHaveBeenCalledOnce();
    const { info } = liveSwitch.device.listed();
    // Changes the listed device in place, so the next tap already sees the phone number.
    Object.assign(info, { phone_number: '900', connectivity_type: 2 });
    deviceCommands.toggle(liveSwitch);
    await passTime(100);
    expect(shown[1]!.buttons.map(({ text }) => text)).toEqual([
      'common.cancel',
      'DeviceCommands.turnOn',
    ]);
    (shown[1]!.buttons[1]!.handler as () => void)();
    await passTime(10);
    expect(JSON.stringify(phone.reports)).toContain('"R 1"');
    expect([sent, liveSwitch.busy()]).toEqual([[], false]);

    // Returns what the second button of the newest alert offers. The 5 s leave enough time for a
    // search to end before the alert appears.
    const offered = async (asked = liveSwitch, on?: boolean) => {
      deviceCommands.toggle(asked, on);
      await passTime(5 * secondMs);
      return shown.at(-1)!.buttons[1]!.text;
    };
    expect(await offered(), 'it may have been switched on').toBe('DeviceCommands.turnOff');
    expect(await offered(screen.findSwitch('board', 3), true)).toBe('DeviceCommands.turnOn');
    reportRelays(0);
    // The report has marked the device as online again; without resetting this, the next tap would
    // go over the cloud instead of offering a text message.
    screen.find('board')!.isOnlineViaBroker.set(false);
    expect(await offered(), 'it has reported that it is off').toBe('DeviceCommands.turnOn');
  });

  // A delay of 1e9 ms is more than eleven days, so the response never arrives within a test.
  const hangs = () => (cloudDelayMs = 1e9);
  const away = () => (lan = () => undefined);
  type Fallback = [
    what: string,
    set: () => unknown,
    prefersLan: boolean,
    sent: string[],
    on: boolean,
  ];
  // Status 424 and silence leave the command open, so the other transport may try. With 403 the
  // cloud has refused the command itself, and sending it over the LAN would get round that
  // decision.
  const fallbacks: Fallback[] = [
    [
      'over the LAN when the cloud does not reach it',
      () => (cloud = () => ({ status: 424, body: {} })),
      false,
      [...viaCloud, viaLan],
      true,
    ],
    ['over the LAN when the cloud does not respond', hangs, false, [...viaCloud, viaLan], true],
    ['over the cloud when it has left the LAN', away, true, [viaLan, ...viaCloud], true],
    [
      'over no other transport when the cloud refuses the command',
      () => (cloud = () => ({ status: 403, body: {} })),
      false,
      viaCloud,
      false,
    ],
  ];
  it.each(fallbacks)('one tap switches a lamp %s', async (_what, set, prefersLan, expected, on) => {
    TestBed.inject(LocalService).setUseOfflineMode(prefersLan);
    const liveSwitch = open('rooms', true, true);
    set();
    deviceCommands.toggle(liveSwitch);
    // Long enough for the fallback that follows a silent cloud, which starts only after a wait.
    // Searches and uploads to the history are filtered out below.
    await passTime(4 * secondMs);
    const commands = sent.filter((one) => [...viaCloud, viaLan].includes(one));
    expect([commands, liveSwitch.on()]).toEqual([expected, on]);
  });

  // Both requests hang and the LAN is silent, so neither command can succeed. At 23 s both are
  // past their 20 s: their requests have been aborted, the tile is free and both promises resolve
  // to false instead of staying open.
  it('sends nothing of a command after its timeout or a newer command', async () => {
    hangs();
    away();
    const liveSwitch = open('dashboard', true);
    const outcomes = [deviceCommands.sendOnOff(liveSwitch, true)];
    await passTime(secondMs);
    outcomes.push(deviceCommands.sendOnOff(liveSwitch, false));
    // It waits for the first one, but not for longer than 3 s.
    await passTime(3 * secondMs);
    expect(bodies.slice(0, 2).map(({ switch_state }) => switch_state)).toEqual([1, 0]);
    await passTime(19 * secondMs);
    expect([aborted.length, liveSwitch.busy()]).toEqual([2, false]);
    expect(await Promise.all(outcomes)).toEqual([false, false]);
  });

  type LateCase = [what: string, news: () => void, toasts: string[]];
  // The older "on" hangs while the newer "off" is accepted. If the lamp then reports on, the older
  // command has taken effect late and the user is told; it is not corrected by sending "off"
  // again.
  const lateCases: LateCase[] = [
    ['and then executed', () => reportRelays(1), ['DeviceCommands.lateEffect']],
    ['and never executed', () => reportRelays(0), []],
  ];
  it.each(lateCases)(
    'a command may overtake an older one that was not answered %s: nothing is sent again',
    async (_what, news, toasts) => {
      const toast = vi.spyOn(TestBed.inject(Say), 'longToast');
      const liveSwitch = open('dashboard', true);
      hangs();
      void deviceCommands.sendOnOff(liveSwitch, true);
      await passTime(secondMs);
      cloudDelayMs = 10;
      void deviceCommands.sendOnOff(liveSwitch, false);
      await passTime(3 * secondMs);
      reportRelays(0);
      await passTime(5 * secondMs);
      news();
      await passTime(15 * secondMs);
      expect(bodies.map(({ switch_state }) => switch_state)).toEqual([1, 0]);
      expect(toast.mock.calls.flat()).toEqual(toasts);
    },
  );

  // The report says that the second switch is on and the first still off. It frees the first tile,
  // but it does not confirm the command, so the loss must still be announced, and only once.
  it('tells of a lost command, also after another switch’s report has freed the tile', async () => {
    const toast = vi.spyOn(TestBed.inject(Say), 'toast');
    const liveSwitch = open('room', true);
    hangs();
    away();
    deviceCommands.toggle(liveSwitch, true);
    await passTime(secondMs);
    reportRelays(0, 1);
    expect(liveSwitch.busy()).toBe(false);
    await passTime(25 * secondMs);
    expect(toast.mock.calls).toEqual([['CloudRequests.lostAnswer']]);
  });

  // The first upload fails with 503 and must be repeated later. The total of two after a minute
  // shows both that it was repeated and that it stopped after the success.
  it('adds what was switched over the LAN to the history, until the cloud has it', async () => {
    TestBed.inject(LocalService).setUseOfflineMode(true);
    cloud = () => ({ status: 503, body: {} });
    deviceCommands.toggle(open('room', true, true), true);
    await passTime(500);
    const uploads = () => sent.filter((path) => path === 'deviceevents/offline_sync').length;
    expect(uploads()).toBe(1);
    cloud = () => ({ status: 200, body: {} });
    await passTime(60 * secondMs);
    expect(uploads()).toBe(2);
  });

  const report = (data: object) => publish({ device_id: 'board', status: 1, data });
  const dimmed = (level: number) => report({ switch: { relays: [0, 1, 0], dimmers: [level] } });
  const drawn = (pos: number) => report({ curt: { pos } });
  const dim = () => deviceCommands.dim(screen.findSwitch('board', 2)!, 5);
  const draw = () => void deviceCommands.moveCurtain(screen.find('board')!, 'open');
  const turn = () => deviceCommands.toggle(screen.findSwitch('board', 1)!, true);
  // Moves the clock forward without running the timers, as when a phone sleeps. On waking, the
  // command is too old to be repeated.
  const sleep = () => vi.setSystemTime(Date.now() + 10 * secondMs);
  type Repetition = [what: string, send: () => void, news: (() => unknown)[], isRepeated: boolean];
  // An unchanged report means that the command has not taken effect, so it may be sent again over
  // the LAN. Two different reports mean that it worked and somebody changed the state afterwards:
  // for the dimmer 99 is the command's own result and 20 the newer wish, which a repetition would
  // undo.
  const repetitions: Repetition[] = [
    ['a dimmer that reports the same', dim, [() => dimmed(40)], true],
    ['a dimmer that was set by others', dim, [() => dimmed(99), () => dimmed(20)], false],
    ['a curtain that reports the same', draw, [() => drawn(0)], true],
    ['a curtain that was closed by others', draw, [() => drawn(100), () => drawn(0)], false],
    ['a lamp that reports the same', turn, [() => reportRelays(0)], true],
    [
      'a lamp that was switched off by others',
      turn,
      [() => reportRelays(1), () => reportRelays(0)],
      false,
    ],
    ['a lamp while the phone slept', turn, [sleep], false],
  ];
  it.each(repetitions)(
    'repeats no command after newer reports: %s',
    async (_what, send, news, isRepeated) => {
      const toast = vi.spyOn(TestBed.inject(Say), 'toast');
      open('room', true, true);
      // These two reports set the starting point: dimmer at 40, curtain at 0 and lamp off. The
      // cases that report the same repeat just these values.
      dimmed(40);
      drawn(0);
      hangs();
      send();
      for (const happen of news) {
        await passTime(secondMs);
        happen();
      }
      await passTime(10 * secondMs);
      // Counts commands over either transport, but neither searches, which are GET requests, nor
      // uploads to the history.
      const commands = sent.filter((one) => /^POST|events.(switch|curtain)/.test(one));
      expect(commands.length > 1).toBe(isRepeated);
      expect(toast.mock.calls).toEqual(news.includes(sleep) ? [['CloudRequests.lostAnswer']] : []);
    },
  );

  // Unlike `toggle`, `setOn` is not dropped while the switch is busy. The first command hangs in
  // the cloud and would fall back to the LAN, where it would switch the pump on after the user has
  // switched it off. Only the value 0 may therefore appear there.
  it('lets the last press win, also over a command that waits for its fallback', async () => {
    open('room', true, true);
    const pump = screen.findSwitch('board', 3)!;
    hangs();
    deviceCommands.setOn(pump, true);
    await passTime(secondMs);
    deviceCommands.setOn(pump, false);
    await passTime(4 * secondMs);
    expect(bodies.slice(0, 2).map(({ switch_state }) => switch_state)).toEqual([1, 0]);
    expect(sent.filter((one) => one.startsWith('POST'))).toEqual([
      'POST /api/switch key=3&value=0',
    ]);
  });

  // A 404 alone does not prove that the lamp was removed. Its record is found in the list, so the
  // usual alert appears instead of the message that it is gone.
  it('checks the list after a 404: a listed lamp is not gone', async () => {
    const gone = vi.spyOn(TestBed.inject(Say), 'gone');
    const other_devices = [{ _id: 'record', wd_id: 'board' }];
    devices = { status: 200, body: { rooms: [], other_devices } };
    cloud = () => ({ status: 404, body: {} });
    const liveSwitch = open('room', true);
    deviceCommands.toggle(liveSwitch);
    await passTime(secondMs);
    expect([gone.mock.calls, shown.length]).toEqual([[], 1]);
  });

  // The device list answers with 500 here, as set before each test, so nothing contradicts the 404
  // and the lamp counts as gone.
  it('says that a lamp is gone after a 404, and refreshes the lists', async () => {
    const refresh = vi.fn();
    TestBed.inject(EventsService).subscribe('REFRESH_DEVICES', refresh);
    const gone = vi.spyOn(TestBed.inject(Say), 'gone');
    cloud = () => ({ status: 404, body: {} });
    const liveSwitch = open('room', true);
    deviceCommands.toggle(liveSwitch);
    await passTime(secondMs);
    expect([refresh.mock.calls.length, gone.mock.calls, shown]).toEqual([1, [['Gone.device']], []]);
  });

  // A search that finds nothing also leads to a look at the list. The last two values of a row are
  // the expected messages about a missing lamp and the number of alerts; one excludes the other.
  it.each([
    ['is gone when it is not listed', 'other', 'lamp', [['Gone.device']], 0],
    ['is unreachable when it is listed', 'record', 'board', [], 1],
  ])('says that an unreachable lamp %s', async (_what, _id, wd_id, ...said) => {
    const gone = vi.spyOn(TestBed.inject(Say), 'gone');
    devices = { status: 200, body: { rooms: [], other_devices: [{ _id, wd_id }] } };
    away();
    const liveSwitch = open('room', false);
    deviceCommands.toggle(liveSwitch);
    await passTime(4 * secondMs);
    expect([gone.mock.calls, shown.length]).toEqual(said);
  });

  it('trusts the lamp’s state rather than a failed request', async () => {
    TestBed.inject(LocalService).setUseOfflineMode(true);
    const liveSwitch = open('room', true, true);
    // The command gets no answer, but the lamp reports on when it is asked for its state. That
    // counts as success, and the command still belongs in the history.
    lan = ({ method }) => (method === 'GET' ? { status: 200, body: { relays: [1] } } : undefined);
    localStorage.setItem('wubo_internet', 'offline');
    deviceCommands.toggle(liveSwitch);
    await passTime(2 * secondMs);
    expect([liveSwitch.on(), liveSwitch.busy(), shown], 'only the response was lost').toEqual([
      true,
      false,
      [],
    ]);
    expect(sent, 'for the history').toContain('buffered board');

    localStorage.setItem('wubo_internet', 'online');
    away();
    hangs();
    const turned = deviceCommands.sendOnOff(liveSwitch, false);
    await passTime(100);
    // Neither transport ever answers this command. The report alone shows that it was obeyed, so
    // the promise resolves to true and no alert follows after the timeout.
    reportRelays(0);
    expect(await turned).toBe(true);
    await passTime(25 * secondMs);
    expect([liveSwitch.on(), shown]).toEqual([false, []]);
  });

  it.each([
    ['uses the LAN if the lamp is online there', true, [viaLan, ...history], []],
    ['searches for it on the LAN', false, ['GET /api/switch', viaLan, ...history], []],
    ['says that it is unreachable', false, ['GET /api/switch'], ['common.unableToCommunicate']],
  ])(
    'when the cloud becomes unreachable during the command, %s',
    async (_what, answers, then, alerts) => {
      cloud = () => undefined;
      if (alerts.length) lan = () => undefined;
      const liveSwitch = open('dashboard', true, answers);
      // With the address known from the start, the search can ask the lamp directly, also where it
      // does not count as online on the LAN yet.
      TestBed.inject(LocalService).setLocalIp('lamp', '10.0.0.7');
      deviceCommands.toggle(liveSwitch, true);
      await passTime(100);
      // A cloud that fails at once must not cost the wait meant for a silent one: within 100 ms
      // the lamp has been switched over the LAN, even if it had to be searched for.
      expect(liveSwitch.on(), 'immediately').toBe(!alerts.length);
      await passTime(8 * secondMs);
      // The upload to the history is repeated.
      const paths = new Set(sent.filter((path) => !path.includes('get_ips')));
      expect([...paths]).toEqual([...viaCloud, ...then]);
      expect(shown.map(({ header }) => header)).toEqual(alerts);
      expect([liveSwitch.on(), liveSwitch.busy()]).toEqual([!alerts.length, false]);
    },
  );

  it('prefers the LAN while the broker is unreachable, also without internet', async () => {
    vi.spyOn(TestBed.inject(DeviceMqttService), 'mqttClosed').mockReturnValue(true);
    let liveSwitch = open('room', true, true);
    deviceCommands.toggle(liveSwitch);
    await passTime(secondMs);
    expect(sent[0]).toBe(viaLan);

    localStorage.setItem('wubo_internet', 'offline');
    liveSwitch = open('dashboard', true, true);
    // Opened as online on the LAN so that its address is stored, then marked as offline there: the
    // command has to search first, which the GET in front shows.
    liveSwitch.device.isOnlineViaLan.set(false);
    sent = [];
    deviceCommands.toggle(liveSwitch, true);
    await passTime(secondMs);
    expect(sent.slice(0, 2)).toEqual(['GET /api/switch', viaLan]);

    // Outside the home only the cloud knows whether the lamp is online.
    localStorage.setItem('wubo_internet', 'online');
    away();
    liveSwitch = open('room', false);
    deviceCommands.toggle(liveSwitch, true);
    await passTime(secondMs);
    // `room` normally waits for a report, but none can come without the broker. The cloud's
    // acceptance therefore has to be enough to show the lamp as on and free the tile.
    expect([sent.at(-1), liveSwitch.on(), liveSwitch.busy()]).toEqual([...viaCloud, true, false]);
  });

  it('keeps a report that arrived before the response on the LAN', async () => {
    TestBed.inject(LocalService).setUseOfflineMode(true);
    const liveSwitch = open('room', true, true);
    deviceCommands.toggle(liveSwitch);
    // The LAN response takes 10 ms, so both reports arrive before it. It says on, but it belongs
    // to a request older than the reports, and the last of these said off.
    await passTime(5);
    reportRelays(1, 0);
    reportRelays(0, 0);
    await passTime(secondMs);
    expect([sent[0], liveSwitch.on(), liveSwitch.busy()]).toEqual([viaLan, false, false]);
  });

  it('moves curtains over cloud and LAN', async () => {
    open('room', true);
    const curtain = screen.find('board')!;
    cloudDelayMs = 500;
    void deviceCommands.moveCurtain(curtain, 'set', 40);
    await passTime(400);
    publish({ device_id: 'board', status: 1, data: { curt: { pos: 7 } } });
    await passTime(secondMs);
    expect(curtain.position(), 'moved by others since').toBe(7);
    expect(bodies).toEqual([
      { type: 'curtain', UDid: 'record', act_type: 'set_control', position: 40 },
    ]);
    TestBed.inject(LocalService).setLocalIp('lamp', '10.0.0.7');
    // With the broker flag off there is no way over the cloud, so the position 40 below cannot
    // fall back to it and must end in an alert.
    curtain.isOnlineViaBroker.set(false);
    curtain.isOnlineViaLan.set(true);
    void deviceCommands.moveCurtain(curtain, 'close');
    await passTime(secondMs);
    expect(sent).toEqual(['deviceevents/curtain', 'POST /api/curt key=control&value=-1']);

    // The LAN only supports opening and closing.
    void deviceCommands.moveCurtain(curtain, 'set', 100);
    await passTime(secondMs);
    void deviceCommands.moveCurtain(curtain, 'set', 40);
    await passTime(secondMs);
    expect(sent.slice(2)).toEqual(['POST /api/curt key=control&value=1']);
    expect(curtain.position()).toBe(100);
    expect(shown.map(({ header }) => header)).toEqual(['common.sorry']);

    lan = () => undefined;
    void deviceCommands.moveCurtain(curtain, 'open');
    await passTime(secondMs);
    expect(curtain.isOnlineViaLan(), 'the next command avoids the LAN').toBe(false);

    lan = () => ({ status: 200, body: {} });
    sent = [];
    void deviceCommands.moveCurtain(curtain, 'open');
    // "Open" is still waiting for the search when "stop" replaces it. Only the value 0 for "stop"
    // may be sent; otherwise the curtain would start to move after the user wanted it to stand
    // still.
    void deviceCommands.moveCurtain(curtain, 'stop');
    await passTime(secondMs);
    expect(sent[0], 'it is searched for again').toBe('GET /api/switch');
    expect(sent.filter((one) => one.startsWith('POST'))).toEqual([
      'POST /api/curt key=control&value=0',
    ]);
  });

  it('shows and announces only the newest position of a curtain', async () => {
    const toast = vi.spyOn(TestBed.inject(Say), 'toast');
    open('room', true);
    const curtain = screen.find('board')!;
    cloudDelayMs = 2000;
    void deviceCommands.moveCurtain(curtain, 'set', 90);
    await passTime(500);
    void deviceCommands.moveCurtain(curtain, 'set', 10);
    const positions = new Set<number | undefined>();
    // Samples the position every 500 ms for 5 s, which covers both responses. The 90 of the
    // replaced command must not show up even briefly when its response arrives at 2 s.
    for (let part = 0; part < 10; part++) {
      await passTime(500);
      positions.add(curtain.position());
    }
    expect([...positions]).toEqual([undefined, 10]);
    expect(toast).toHaveBeenCalledOnce();
  });

  // Starting from 70, a report of 60 or 0 fits the earlier "close", so "open" counts as lost,
  // while 80 can only come from "open". Without an earlier "close", reaching 0 is put down to
  // "open" too, because some curtains count the other way round.
  it.each([
    ['as lost while the curtain still closes', true, 60, ['CloudRequests.lostAnswer']],
    ['as lost when the curtain has closed', true, 0, ['CloudRequests.lostAnswer']],
    ['as executed when the curtain moves towards its end', true, 80, []],
    ['as executed when the curtain is inverted and ends at 0', false, 0, []],
  ])('counts an unanswered "Open" %s', async (_what, wasClosing, next, toasts) => {
    const toast = vi.spyOn(TestBed.inject(Say), 'toast');
    open('room', true);
    const curtain = screen.find('board')!;
    const reportPosition = (pos: number) =>
      publish({ device_id: 'board', status: 1, data: { curt: { pos } } });
    if (wasClosing) void deviceCommands.moveCurtain(curtain, 'close');
    await passTime(secondMs);
    // Forgets the message about the accepted "close", so that only messages about "open" are
    // compared.
    toast.mockClear();
    reportPosition(70);
    hangs();
    away();
    void deviceCommands.moveCurtain(curtain, 'open');
    await passTime(secondMs);
    reportPosition(next);
    await passTime(10 * secondMs);
    expect(toast.mock.calls.flat()).toEqual(toasts);
  });

  it('does not keep a lamp busy with a tap that reaches it after a newer one', async () => {
    const lamp = open('dashboard', true);
    // The tap is recorded first but its command is sent last, 100 ms after a newer one. It must be
    // dropped by the time of the tap and not by the order of the calls, so a single request goes
    // out.
    const tap = tapNow();
    await passTime(100);
    deviceCommands.toggle(lamp, true);
    await passTime(100);
    void deviceCommands.sendOnOff(lamp, false, tap);
    await passTime(100);
    expect([sent, lamp.busy()]).toEqual([viaCloud, false]);
  });
});
