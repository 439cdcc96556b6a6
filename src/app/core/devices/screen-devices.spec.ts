import { TestBed } from '@angular/core/testing';
import { EventsService } from '../events.service';
import { DeviceMqttService } from '../transport/device-mqtt.service';
import { SwitchAppliance } from '../model/device';
import { DeviceData, DeviceMessage } from '../model/device-message';
import { ScreenDevices } from './screen-devices';
import { DeviceProbe } from './device-probe';
import { ListedDevice } from './listed-device';
import { PendingCommand } from './pending-command';
import { screenRules } from './screen-rules';

type Screen = keyof typeof screenRules;

const output = (switch_no: number, more: Partial<SwitchAppliance> = {}): SwitchAppliance => ({
  _id: `s${switch_no}`,
  switch_no,
  switch_type: 'toggle',
  UDid: 'record',
  ...more,
});
const board = (id: string, ...switches: SwitchAppliance[]): ListedDevice => ({
  id,
  recordId: `record-${id}`,
  name: id,
  info: { connectivity_type: 1 },
  switches,
});

describe('DeviceFeed', () => {
  /** What the broker's service remembers. */
  let said: Record<string, DeviceData>;
  const unsafePublish = vi.fn();
  let connectedMs: number;
  /** The questions on the home network that are still open. */
  let questions: PromiseWithResolvers<object>[];

  function feedOf(name: Screen, ...devices: ListedDevice[]) {
    const screen = TestBed.runInInjectionContext(() => new ScreenDevices(screenRules[name]));
    screen.set(devices);
    return screen;
  }
  const hear = (message: DeviceMessage) => TestBed.inject(EventsService).publish('_mqt', message);
  const says = (data: DeviceData, status = 1) => hear({ device_id: 'a', status, data });

  beforeEach(() => {
    said = {};
    questions = [];
    connectedMs = 0;
    unsafePublish.mockClear();
    const search = () => (questions[questions.length] = Promise.withResolvers()).promise;
    const mqtt = {
      unsafePublish,
      get connectedSinceMs() {
        return connectedMs;
      },
      whatsMyStatus: (id: string) => id in said,
      lastMessage: (id: string) => said[id] && { device_id: id, status: 1, data: said[id] },
    };
    TestBed.configureTestingModule({
      providers: [
        { provide: DeviceMqttService, useValue: mqtt },
        { provide: DeviceProbe, useValue: { ask: search, search } },
      ],
    });
  });

  const state = { switch: { relays: [1] } };
  const reach: [what: string, before: boolean, message: object, heard: boolean][] = [
    ['presence', false, { status: 1, data: {} }, true],
    ['a report in spite of its absence', false, { status: 3, data: {} }, true],
    ['absence', true, { status: 2, data: {} }, false],
    ['absence with relays', true, { status: 2, data: state }, false],
    ['an event of unknown status', true, { ev: {} }, true],
  ];
  it.each(reach)('%s after %s makes a device heard or not', (_what, before, message, heard) => {
    const screen = feedOf('dashboard', board('a'));
    screen.find('a')!.isOnlineViaBroker.set(before);
    hear({ device_id: 'a', ...message } as DeviceMessage);
    expect(screen.find('a')!.isOnlineViaBroker()).toBe(heard);
  });

  it('shows what the device says before what the cloud remembers, also after a late answer of the cloud', () => {
    const records = () => [output(1, { current_status: -1 }), output(2, { current_status: 0 })];
    const screen = feedOf('room', board('a', ...records()));
    const [first, second] = [1, 2].map((no) => screen.findSwitch('a', no)!);
    const shown = () => [first!.on(), second!.on()];
    expect(shown()).toEqual([true, false]);
    says({ switch: { relays: [0, '1' as unknown as number] } });
    expect(shown()).toEqual([false, true]);
    screen.set([board('a', ...records())]);
    says({ switch: { relays: [true] } });
    expect(shown()).toEqual([true, true]);
    expect(screen.findSwitch('a', 2)).toBe(second);
  });

  it('believes the newer of device and cloud when the connection was broken', () => {
    const record = (current_status: number) => board('a', output(1, { current_status }));
    const screen = feedOf('dashboard', record(0));
    const shownAfter = (list: ListedDevice, askedMs?: number) => {
      screen.set([list], askedMs);
      return screen.findSwitch('a', 1)!.on();
    };
    says({ switch: { relays: [0] } });
    const saidMs = performance.now();
    expect(shownAfter(record(1), saidMs + 2), 'connected since').toBe(false);
    connectedMs = Infinity;
    expect(shownAfter(record(1)), 'from the cache').toBe(false);
    expect(shownAfter(record(1), saidMs - 100), 'asked before').toBe(false);
    expect(shownAfter(record(1), saidMs + 2)).toBe(true);
    says({ switch: { relays: [0] } });
    expect(screen.findSwitch('a', 1)!.on()).toBe(false);
  });

  it('forgets with the next good report what a device said of outputs that it does not have', () => {
    const screen = feedOf('dashboard', board('a', output(1), output(2)));
    says({ switch: { relays: Array<number>(100).fill(1) } });
    says({ switch: { relays: [1, 0] } });
    expect(screen.counts()).toEqual({ on: 1, off: 1, unreachable: 0 });
  });

  it('gives dimmer values to the dimmers in the order of their numbers', () => {
    const dimmer = (no: number, dimming_steps?: number) =>
      output(no, { switch_type: 'regulator', ...(dimming_steps && { dimming_steps }) });
    const screen = feedOf('room', board('a', dimmer(4, 3), output(1), dimmer(2)));
    const steps = () => [2, 4].map((no) => screen.findSwitch('a', no)!.step());
    says({ switch: { relays: [1, 1, 0, 1], dimmers: [59, 99] } });
    expect(steps()).toEqual([2, 3]);
    says({ switch: { relays: [1, 1, 0, 1], dimmer: 0 } });
    expect(steps()).toEqual([1, 3]);
  });

  it('frees only the tiles of a device that told its outputs anew', () => {
    const screen = feedOf('room', board('a', output(1), output(2)), board('b', output(1)));
    const tiles = [
      screen.findSwitch('a', 1)!,
      screen.findSwitch('a', 2)!,
      screen.findSwitch('b', 1)!,
    ];
    const old = { relays: [0, 0] };
    says({ switch: old });
    for (const liveSwitch of tiles)
      liveSwitch.startCommand(Object.assign(new PendingCommand(true), { sent: true }));
    says({ switch: old, power: 40 });
    expect(tiles.map((liveSwitch) => liveSwitch.busy())).toEqual([true, true, true]);
    says({ switch: { relays: [1, 0] } });
    expect(tiles.map((liveSwitch) => liveSwitch.busy())).toEqual([false, false, true]);
  });

  it('takes colour, curtain, power, health and sensors', () => {
    const screen = feedOf('room', board('a'));
    const device = screen.find('a')!;
    says({
      color: { c: '#ff0000' },
      curt: { pos: 0 },
      power: { power: 0 },
      other: { health: 1, HS: 3 },
    });
    says({ sns: { temp: [{ v: '21' }] }, power: 12 });
    says({ sns: { gas: [{ v: '400' }] } });
    const nonsense = 'lots' as unknown as number;
    says({ curt: { pos: nonsense }, power: nonsense, other: { health: nonsense } });
    says({ curt: {}, power: { power: Infinity }, other: { health: 9 } });
    expect([device.colour(), device.position(), device.watts(), device.gsmHealth()]).toEqual([
      '#ff0000',
      0,
      12,
      3,
    ]);
    expect([device.measurements().temp?.val, device.measurements().gas?.val]).toEqual([
      21,
      'detected',
    ]);
  });

  it('holds no older report against what a device has told at home since', () => {
    const screen = feedOf('room', board('a', output(1)));
    const device = screen.find('a')!;
    const told = (relay: number, receivedMs: number) => {
      hear({ device_id: 'a', status: 1, data: { switch: { relays: [relay] } }, receivedMs });
      return device.relays();
    };
    device.onLanAnswer({ relays: [1] });
    expect(told(0, performance.now() - 1000)).toEqual([true]);
    expect(told(0, performance.now())).toEqual([false]);
  });

  it('counts the relays anew and leaves out who stays silent when asked', () => {
    vi.useFakeTimers();
    said = {
      a: { switch: { relays: [1, 0, 1] } },
      b: { switch: { relays: [1] } },
      c: { switch: { relays: [1] } },
    };
    const gsm = { ...board('c', output(1)), info: { connectivity_type: 2 } };
    const screen = feedOf(
      'dashboard',
      board('a', output(1), output(2)),
      board('b', output(1), output(2)),
      gsm,
    );
    expect(screen.counts()).toEqual({ on: 4, off: 2, unreachable: 0 });
    vi.advanceTimersByTime(1000);
    screen.refresh();
    vi.advanceTimersByTime(1000);
    expect(unsafePublish.mock.calls.map(([id]) => id as string)).toEqual(['a', 'b']);
    says({ switch: { relays: [0, 0] } });
    vi.advanceTimersByTime(5000);
    expect(screen.counts()).toEqual({ on: 1, off: 2, unreachable: 2 });
    vi.useRealTimers();
  });

  it('counts a device that goes as unreachable, and one that is there by the records until it tells', () => {
    const screen = feedOf('dashboard', board('a', { ...output(1), current_status: 1 }, output(2)));
    says({}, 1);
    expect(screen.counts()).toEqual({ on: 1, off: 1, unreachable: 0 });
    says({ switch: { relays: [0, 0] } });
    expect(screen.counts()).toEqual({ on: 0, off: 2, unreachable: 0 });
    says({ switch: { relays: [0, 0] } }, 2);
    expect(screen.counts()).toEqual({ on: 0, off: 0, unreachable: 2 });
    says({}, 1);
    expect(screen.counts()).toEqual({ on: 0, off: 2, unreachable: 0 });
  });

  it('asks a device for its outputs that told of its power alone, and takes it for present', () => {
    vi.useFakeTimers();
    said = { a: { power: 150 } };
    const screen = feedOf('dashboard', board('a', output(1, { current_status: 1 })));
    vi.advanceTimersByTime(1000);
    screen.refresh();
    vi.advanceTimersByTime(1000);
    expect(unsafePublish.mock.calls).toEqual([['a', undefined, null, undefined, true]]);
    says({ power: 160 });
    vi.advanceTimersByTime(5000);
    expect(screen.counts()).toEqual({ on: 1, off: 0, unreachable: 0 });
    vi.useRealTimers();
  });

  it('lets no old question on the home network undo what came since it was asked', async () => {
    vi.useFakeTimers();
    const screen = feedOf('room', board('a', output(1)));
    const device = screen.find('a')!;
    const settle = () => vi.advanceTimersByTimeAsync(100);
    void screen.waitUntilReachable(device);
    void screen.waitUntilReachable(device);
    vi.advanceTimersByTime(1000);
    says({ switch: { relays: [1] } });
    questions[1]!.resolve({ relays: [0] });
    await settle();
    questions[0]!.reject(new Error('Timed out'));
    await settle();
    expect([device.isOnlineViaLan(), screen.findSwitch('a', 1)!.on()]).toEqual([true, true]);
    vi.advanceTimersByTime(1000);
    void screen.waitUntilReachable(device);
    questions[2]!.reject(new Error('Refused'));
    await settle();
    expect(device.isOnlineViaLan()).toBe(false);
    vi.useRealTimers();
  });

  it('gives a device a few seconds to turn up, and one that a broker just being reached will hear', async () => {
    vi.useFakeTimers();
    const screen = feedOf('room', board('a', output(1)));
    const device = screen.find('a')!;
    const found = vi.fn();
    void screen.waitUntilReachable(device, 2000).then(found);
    device.isOnlineViaLan.set(true);
    await vi.advanceTimersByTimeAsync(1900);
    expect(found).not.toHaveBeenCalled();
    await vi.advanceTimersByTimeAsync(200);
    expect([found.mock.calls.length, device.isOnlineViaLan()]).toEqual([1, false]);

    localStorage.setItem('wubo_internet', 'online');
    connectedMs = Infinity;
    void screen.waitUntilReachable(device).then(found);
    questions[1]!.reject(new Error('Refused'));
    await vi.advanceTimersByTimeAsync(500);
    expect(found).toHaveBeenCalledOnce();
    says({});
    await vi.advanceTimersByTimeAsync(100);
    expect(found).toHaveBeenCalledTimes(2);
    vi.useRealTimers();
  });

  it('only counts devices that stand in rooms on the rooms tab, as long as they are present', () => {
    vi.useFakeTimers();
    const room = { id: 'r', name: 'Hall' };
    const screen = feedOf('rooms', { ...board('a', output(1)), room }, board('b', output(1)));
    says({ switch: { relays: [1] } });
    expect(screen.find('a')!.isOnlineViaBroker()).toBe(true);
    says({}, 2);
    expect(screen.find('a')!.isOnlineViaBroker()).toBe(false);
    screen.refresh();
    vi.runAllTimers();
    expect(unsafePublish.mock.calls.map(([id]) => id as string)).toEqual(['b']);
    vi.useRealTimers();
  });

  it('shows on every screen what a device told one of them at home', () => {
    const before = feedOf('dashboard', board('a', output(1)));
    const screen = feedOf('room', board('a', output(1, { current_status: 0 })));
    screen.find('a')!.onLanAnswer({ relays: [1] });
    for (const { find, counts } of [before, screen, feedOf('rooms', board('a', output(1)))])
      expect([find('a')!.isOnlineViaLan(), counts()]).toEqual([
        true,
        { on: 1, off: 0, unreachable: 0 },
      ]);
  });

  it('takes the newest word of any list about a device, and from older ones what that lacks', () => {
    const tab = feedOf('rooms');
    const room = feedOf('room');
    const listed = (name: string, info: object) => ({
      ...board('a', output(1, { name })),
      info: info as ListedDevice['info'],
    });
    room.set([listed('Fan', { phone_number: '900' })], 2000);
    tab.set([listed('Old Fan', { apikey: 'key' })], 1000);
    const { listed: about } = room.find('a')!;
    const shown = () => [room.findSwitch('a', 1)!.record()?.name, about().info];
    expect(shown()).toEqual(['Fan', { phone_number: '900', apikey: 'key' }]);
    room.find('a')!.changeSwitch(1, { name: 'Breeze' });
    tab.set([listed('Fan', {})], performance.now() - 1);
    expect(shown()[0]).toBe('Breeze');
    tab.set([listed('Wind', {})], performance.now() + 1);
    expect(shown()).toEqual(['Wind', { phone_number: '900', apikey: 'key' }]);
  });

  it('does not count outputs that the user has hidden', () => {
    const hidden = output(2, { show_in_app: false, current_status: 1 });
    const screen = feedOf('dashboard', board('a', output(1), hidden));
    expect(screen.counts()).toEqual({ on: 0, off: 0, unreachable: 1 });
    says({ switch: { relays: [1, 1] } });
    expect(screen.counts()).toEqual({ on: 1, off: 0, unreachable: 0 });
  });
});
