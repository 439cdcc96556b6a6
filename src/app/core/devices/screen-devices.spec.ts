/*
 * Tests how ScreenDevices and the live devices it shares with other screens combine the cloud's
 * list, broker messages and LAN responses into what a screen shows. `createScreen` sets a list,
 * `report` and `publish` send messages through the real event service, and only the broker service
 * and the LAN probe are fakes, driven by `lastData`, `connectedMs` and `lanRequests`. Many results
 * depend on which source is newer, so the order of calls within a test and the times passed to
 * `set` matter. Tests that wait for requests or time limits switch to fake timers and back.
 */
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

const switchRecord = (switch_no: number, more: Partial<SwitchAppliance> = {}): SwitchAppliance => ({
  _id: `s${switch_no}`,
  switch_no,
  switch_type: 'toggle',
  UDid: 'record',
  ...more,
});
/**
 * The connectivity type decides whether the dashboard asks the broker: it does so for 1, but not
 * for the board that the counting test changes to 2.
 */
const board = (id: string, ...switches: SwitchAppliance[]): ListedDevice => ({
  id,
  recordId: `record-${id}`,
  name: id,
  info: { connectivity_type: 1 },
  switches,
});

describe('ScreenDevices', () => {
  /** The last messages that the broker's service has kept, by device. */
  let lastData: Record<string, DeviceData>;
  const unsafePublish = vi.fn();
  // When the broker connection began: 0 lies before any report, while Infinity means that it has
  // not been up long enough to have reported who is online.
  let connectedMs: number;
  /** Requests on the LAN without a response yet. */
  let lanRequests: PromiseWithResolvers<object>[];

  // The fields of ScreenDevices call inject, hence the injection context. The list is set without
  // a request time, so it counts as cached and does not override reports.
  function createScreen(name: Screen, ...devices: ListedDevice[]) {
    const screen = TestBed.runInInjectionContext(() => new ScreenDevices(screenRules[name]));
    screen.set(devices);
    return screen;
  }
  const publish = (message: DeviceMessage) =>
    TestBed.inject(EventsService).publish('_mqt', message);
  const report = (data: DeviceData, status = 1) => publish({ device_id: 'a', status, data });

  beforeEach(() => {
    lastData = {};
    lanRequests = [];
    connectedMs = 0;
    unsafePublish.mockClear();
    // Appends the request and returns its promise in one go, so `lanRequests[0]` is the oldest
    // one. A test settles them in whatever order it needs.
    const requestState = () => (lanRequests[lanRequests.length] = Promise.withResolvers()).promise;
    const mqtt = {
      mqttClosed: () => false,
      unsafePublish,
      // A getter, so that a test can change `connectedMs` after the service has been created.
      get connectedSinceMs() {
        return connectedMs;
      },
      whatsMyStatus: (id: string) => id in lastData,
      lastMessage: (id: string) => lastData[id] && { device_id: id, status: 1, data: lastData[id] },
    };
    TestBed.configureTestingModule({
      providers: [
        { provide: DeviceMqttService, useValue: mqtt },
        { provide: DeviceProbe, useValue: { getState: requestState, findState: requestState } },
      ],
    });
  });

  const state = { switch: { relays: [1] } };
  // The rows start from the opposite of the expected value, so that the message has to change it.
  // The last one starts online and must stay so, although its message has no status.
  const reach: [what: string, before: boolean, message: object, heard: boolean][] = [
    ['presence', false, { status: 1, data: {} }, true],
    ['a report together with its absence', false, { status: 3, data: {} }, true],
    ['absence', true, { status: 2, data: {} }, false],
    ['absence with relays', true, { status: 2, data: state }, false],
    ['an event of unknown status', true, { ev: {} }, true],
  ];
  it.each(reach)(
    'after %s (online before: %s) updates whether the device is online',
    (_what, before, message, heard) => {
      const screen = createScreen('dashboard', board('a'));
      screen.find('a')!.isOnlineViaBroker.set(before);
      publish({ device_id: 'a', ...message } as DeviceMessage);
      expect(screen.find('a')!.isOnlineViaBroker()).toBe(heard);
    },
  );

  it('prefers the reported state to the cloud’s list, also when the list arrives later', () => {
    // Builds new records on each call, so the second list shares no objects with the first. A
    // status of -1 counts as on.
    const records = () => [
      switchRecord(1, { current_status: -1 }),
      switchRecord(2, { current_status: 0 }),
    ];
    const screen = createScreen('room', board('a', ...records()));
    const [first, second] = [1, 2].map((no) => screen.findSwitch('a', no)!);
    const shown = () => [first!.on(), second!.on()];
    expect(shown()).toEqual([true, false]);
    // A relay given as the string '1' counts as on, too.
    report({ switch: { relays: [0, '1' as unknown as number] } });
    expect(shown()).toEqual([false, true]);
    screen.set([board('a', ...records())]);
    // Reports only the first relay. The second switch is on only because its earlier report
    // outlived the new list, which says 0.
    report({ switch: { relays: [true] } });
    expect(shown()).toEqual([true, true]);
    // Setting a list again keeps the switch objects, so references held elsewhere go on showing
    // the current state.
    expect(screen.findSwitch('a', 2)).toBe(second);
  });

  it('uses the newer of report and list after the connection was interrupted', () => {
    const boardWith = (current_status: number) => board('a', switchRecord(1, { current_status }));
    const screen = createScreen('dashboard', boardWith(0));
    const shownAfter = (list: ListedDevice, askedMs?: number) => {
      screen.set([list], askedMs);
      return screen.findSwitch('a', 1)!.on();
    };
    report({ switch: { relays: [0] } });
    const reportedMs = performance.now();
    // The connection has been up since before the report, so a change would have been reported:
    // the report wins even over a list requested 2 ms later.
    expect(shownAfter(boardWith(1), reportedMs + 2), 'connected since').toBe(false);
    // From here on the broker may have missed changes, so the times decide. Without a request time
    // the list counts as 0 and loses, as does one requested 100 ms before the report; one
    // requested 2 ms after it wins.
    connectedMs = Infinity;
    expect(shownAfter(boardWith(1)), 'from the cache').toBe(false);
    expect(shownAfter(boardWith(1), reportedMs - 100), 'requested earlier').toBe(false);
    expect(shownAfter(boardWith(1), reportedMs + 2)).toBe(true);
    report({ switch: { relays: [0] } });
    expect(screen.findSwitch('a', 1)!.on()).toBe(false);
  });

  it('discards reported switches that the device does not have', () => {
    const screen = createScreen('dashboard', board('a', switchRecord(1), switchRecord(2)));
    // If the 98 surplus relays were kept, they would be counted as on next to switch 1, giving 99
    // instead of 1.
    report({ switch: { relays: Array<number>(100).fill(1) } });
    report({ switch: { relays: [1, 0] } });
    expect(screen.counts()).toEqual({ on: 1, off: 1, unreachable: 0 });
  });

  it('assigns the reported levels to the dimmers in the order of their numbers', () => {
    const dimmer = (no: number, dimming_steps?: number) =>
      switchRecord(no, { switch_type: 'regulator', ...(dimming_steps && { dimming_steps }) });
    const screen = createScreen('room', board('a', dimmer(4, 3), switchRecord(1), dimmer(2)));
    const steps = () => [2, 4].map((no) => screen.findSwitch('a', no)!.step());
    // The levels skip the toggle switch and ignore the order of the list: 59 goes to dimmer 2 and
    // 99 to dimmer 4, which has three steps and so shows 3.
    report({ switch: { relays: [1, 1, 0, 1], dimmers: [59, 99] } });
    expect(steps()).toEqual([2, 3]);
    // The single form sets only the first dimmer, so number 4 keeps step 3. Level 0 still gives
    // step 1, not 0.
    report({ switch: { relays: [1, 1, 0, 1], dimmer: 0 } });
    expect(steps()).toEqual([1, 3]);
  });

  it('ends the busy state only of devices that reported their switches again', () => {
    const screen = createScreen(
      'room',
      board('a', switchRecord(1), switchRecord(2)),
      board('b', switchRecord(1)),
    );
    const switches = [
      screen.findSwitch('a', 1)!,
      screen.findSwitch('a', 2)!,
      screen.findSwitch('b', 1)!,
    ];
    const old = { relays: [0, 0] };
    report({ switch: old });
    for (const liveSwitch of switches)
      liveSwitch.startCommand(Object.assign(new PendingCommand(true), { isSent: true }));
    // The relays are the same as before and only the power is new, which does not show that the
    // commands have been carried out.
    report({ switch: old, power: 40 });
    expect(switches.map((liveSwitch) => liveSwitch.busy())).toEqual([true, true, true]);
    // One changed relay ends the busy state of both switches of the device, also of switch 2,
    // whose relay is still 0. Device b has reported nothing and stays busy.
    report({ switch: { relays: [1, 0] } });
    expect(switches.map((liveSwitch) => liveSwitch.busy())).toEqual([false, false, true]);
  });

  it('applies reports of colour, curtain, power, health and sensors', () => {
    const screen = createScreen('room', board('a'));
    const device = screen.find('a')!;
    report({
      color: { c: '#ff0000' },
      curt: { pos: 0 },
      power: { power: 0 },
      other: { health: 1, HS: 3 },
    });
    // Power may come as a plain number or inside an object, and sensor values come as strings. The
    // gas report that follows must not remove the temperature.
    report({ sns: { temp: [{ v: '21' }] }, power: 12 });
    report({ sns: { gas: [{ v: '400' }] } });
    const nonsense = 'lots' as unknown as number;
    // Values that are no finite number, are missing or are out of range leave the last good one in
    // place: position 0, 12 watts and health 3.
    report({ curt: { pos: nonsense }, power: nonsense, other: { health: nonsense } });
    report({ curt: {}, power: { power: Infinity }, other: { health: 9 } });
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

  it('ignores reports that are older than a response on the LAN', () => {
    const screen = createScreen('room', board('a', switchRecord(1)));
    const device = screen.find('a')!;
    const relaysAfter = (relay: number, receivedMs: number) => {
      publish({ device_id: 'a', status: 1, data: { switch: { relays: [relay] } }, receivedMs });
      return device.relays();
    };
    device.onLanAnswer({ relays: [1] });
    // Received a second before the LAN response, so its relay 0 is dropped. The next report,
    // received no earlier than the response, is applied.
    expect(relaysAfter(0, performance.now() - 1000)).toEqual([true]);
    expect(relaysAfter(0, performance.now())).toEqual([false]);
  });

  it('counts the switches, and those of devices that do not answer as unreachable', () => {
    vi.useFakeTimers();
    lastData = {
      a: { switch: { relays: [1, 0, 1] } },
      b: { switch: { relays: [1] } },
      c: { switch: { relays: [1] } },
    };
    const gsm = { ...board('c', switchRecord(1)), info: { connectivity_type: 2 } };
    const screen = createScreen(
      'dashboard',
      board('a', switchRecord(1), switchRecord(2)),
      board('b', switchRecord(1), switchRecord(2)),
      gsm,
    );
    expect(screen.counts()).toEqual({ on: 4, off: 2, unreachable: 0 });
    // A device is marked as unresponsive only if its last message is strictly older than the
    // request, so the clock has to move on before the refresh.
    vi.advanceTimersByTime(1000);
    screen.refresh();
    vi.advanceTimersByTime(1000);
    expect(unsafePublish.mock.calls.map(([id]) => id as string)).toEqual(['a', 'b']);
    report({ switch: { relays: [0, 0] } });
    vi.advanceTimersByTime(5000);
    // Device a answered with two switches off. Device b stayed silent for the 5 s, so both of its
    // switches are unreachable. The third device was never asked and keeps its switch on.
    expect(screen.counts()).toEqual({ on: 1, off: 2, unreachable: 2 });
    vi.useRealTimers();
  });

  it('counts the cloud’s states until an online device reports, and none of an offline one', () => {
    const screen = createScreen(
      'dashboard',
      board('a', { ...switchRecord(1), current_status: 1 }, switchRecord(2)),
    );
    // Presence without relays makes the cloud's states count: switch 1 is on, and switch 2, which
    // has no status in the list, is off.
    report({}, 1);
    expect(screen.counts()).toEqual({ on: 1, off: 1, unreachable: 0 });
    report({ switch: { relays: [0, 0] } });
    expect(screen.counts()).toEqual({ on: 0, off: 2, unreachable: 0 });
    report({ switch: { relays: [0, 0] } }, 2);
    expect(screen.counts()).toEqual({ on: 0, off: 0, unreachable: 2 });
    // The relays were kept while the device was offline, so presence alone brings both switches
    // back as off.
    report({}, 1);
    expect(screen.counts()).toEqual({ on: 0, off: 2, unreachable: 0 });
  });

  it('requests the switches of a device that has reported only its power, and keeps it reachable', () => {
    vi.useFakeTimers();
    lastData = { a: { power: 150 } };
    const screen = createScreen('dashboard', board('a', switchRecord(1, { current_status: 1 })));
    vi.advanceTimersByTime(1000);
    screen.refresh();
    vi.advanceTimersByTime(1000);
    // The last argument is true without `force`, because the device has a switch but no known
    // relays. The fourth is undefined since the dashboard does not set `skipIfOnline`.
    expect(unsafePublish.mock.calls).toEqual([['a', undefined, null, undefined, true]]);
    // Any message after the request proves that the device responds, even one without relays, so
    // the cloud's state goes on counting.
    report({ power: 160 });
    vi.advanceTimersByTime(5000);
    expect(screen.counts()).toEqual({ on: 1, off: 0, unreachable: 0 });
    vi.useRealTimers();
  });

  it('ignores the result of an older request on the LAN after a newer one', async () => {
    vi.useFakeTimers();
    const screen = createScreen('room', board('a', switchRecord(1)));
    const device = screen.find('a')!;
    const settle = () => vi.advanceTimersByTimeAsync(100);
    void screen.waitUntilReachable(device);
    void screen.waitUntilReachable(device);
    vi.advanceTimersByTime(1000);
    report({ switch: { relays: [1] } });
    // This answer shows that the device is on the LAN, but its relay 0 does not replace the 1
    // reported after the request was made.
    lanRequests[1]!.resolve({ relays: [0] });
    await settle();
    // The older request fails last. If it counted, the device would wrongly leave the LAN; the
    // failure of the third request, the newest by then, does count.
    lanRequests[0]!.reject(new Error('Timed out'));
    await settle();
    expect([device.isOnlineViaLan(), screen.findSwitch('a', 1)!.on()]).toEqual([true, true]);
    vi.advanceTimersByTime(1000);
    void screen.waitUntilReachable(device);
    lanRequests[2]!.reject(new Error('Refused'));
    await settle();
    expect(device.isOnlineViaLan()).toBe(false);
    vi.useRealTimers();
  });

  it('waits until a device is found on the LAN or reported by a broker that is connecting', async () => {
    vi.useFakeTimers();
    const screen = createScreen('room', board('a', switchRecord(1)));
    const device = screen.find('a')!;
    const found = vi.fn();
    void screen.waitUntilReachable(device, 2000).then(found);
    // A value from an earlier search must not end the wait while the new search is running. It is
    // cleared when the 2 s pass without an answer.
    device.isOnlineViaLan.set(true);
    await vi.advanceTimersByTimeAsync(1900);
    expect(found).not.toHaveBeenCalled();
    await vi.advanceTimersByTimeAsync(200);
    expect([found.mock.calls.length, device.isOnlineViaLan()]).toEqual([1, false]);

    localStorage.setItem('wubo_internet', 'online');
    // With internet but a broker that has not reported yet, a failed LAN search alone does not end
    // the wait. Presence does, at the next poll, which comes within 50 ms.
    connectedMs = Infinity;
    void screen.waitUntilReachable(device).then(found);
    lanRequests[1]!.reject(new Error('Refused'));
    await vi.advanceTimersByTimeAsync(500);
    expect(found).toHaveBeenCalledOnce();
    report({});
    await vi.advanceTimersByTimeAsync(100);
    expect(found).toHaveBeenCalledTimes(2);
    vi.useRealTimers();
  });

  it('requests no state of devices in rooms on the rooms tab', () => {
    vi.useFakeTimers();
    const room = { id: 'r', name: 'Hall' };
    const screen = createScreen(
      'rooms',
      { ...board('a', switchRecord(1)), room },
      board('b', switchRecord(1)),
    );
    report({ switch: { relays: [1] } });
    expect(screen.find('a')!.isOnlineViaBroker()).toBe(true);
    report({}, 2);
    expect(screen.find('a')!.isOnlineViaBroker()).toBe(false);
    // Device a is in a room, whose count comes from the cloud's list, so only b is requested.
    // Messages about a are still applied, as the checks above show.
    screen.refresh();
    vi.runAllTimers();
    expect(unsafePublish.mock.calls.map(([id]) => id as string)).toEqual(['b']);
    vi.useRealTimers();
  });

  it('shows a response on the LAN on every screen', () => {
    const before = createScreen('dashboard', board('a', switchRecord(1)));
    const screen = createScreen('room', board('a', switchRecord(1, { current_status: 0 })));
    screen.find('a')!.onLanAnswer({ relays: [1] });
    // Covers screens created before and after the response. `find` and `counts` are fields that do
    // not depend on how they are called, so they can be destructured.
    for (const { find, counts } of [
      before,
      screen,
      createScreen('rooms', board('a', switchRecord(1))),
    ])
      expect([find('a')!.isOnlineViaLan(), counts()]).toEqual([
        true,
        { on: 1, off: 0, unreachable: 0 },
      ]);
  });

  it('merges the lists of all screens, preferring the newest', () => {
    const tab = createScreen('rooms');
    const room = createScreen('room');
    const listed = (name: string, info: object) => ({
      ...board('a', switchRecord(1, { name })),
      info: info as ListedDevice['info'],
    });
    room.set([listed('Fan', { phone_number: '900' })], 2000);
    // Requested earlier than the room's list, so it loses the name but still adds its key to the
    // merged info.
    tab.set([listed('Old Fan', { apikey: 'key' })], 1000);
    const { listed: liveListed } = room.find('a')!;
    const shown = () => [room.findSwitch('a', 1)!.record()?.name, liveListed().info];
    expect(shown()).toEqual(['Fan', { phone_number: '900', apikey: 'key' }]);
    room.find('a')!.changeSwitch(1, { name: 'Breeze' });
    // Requested before the local change, so it must not bring back the old name. The list after it
    // was requested later and wins, while its empty info removes nothing.
    tab.set([listed('Fan', {})], performance.now() - 1);
    expect(shown()[0]).toBe('Breeze');
    tab.set([listed('Wind', {})], performance.now() + 1);
    expect(shown()).toEqual(['Wind', { phone_number: '900', apikey: 'key' }]);
  });

  it('does not count hidden switches', () => {
    const hidden = switchRecord(2, { show_in_app: false, current_status: 1 });
    const screen = createScreen('dashboard', board('a', switchRecord(1), hidden));
    expect(screen.counts()).toEqual({ on: 0, off: 0, unreachable: 1 });
    // Both relays are on, but the hidden switch is left out of the total as well as of the states.
    // Otherwise `on` would be 2.
    report({ switch: { relays: [1, 1] } });
    expect(screen.counts()).toEqual({ on: 1, off: 0, unreachable: 0 });
  });
});
