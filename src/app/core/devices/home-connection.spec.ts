/*
 * Drives `HomeConnection` with fakes for the broker, the cloud and the storage, and with the real
 * `EventsService`. Calls to the broker are logged as text in `calls`. Requests to the cloud put
 * their callbacks into `responses` until `respond` runs them, so a test decides what happens
 * before an answer arrives. The fakes read `home`, `internet` and `passwords` only when they are
 * used, which lets a test change them midway.
 */
import { TestBed } from '@angular/core/testing';
import { DeviceMqttService } from '../transport/device-mqtt.service';
import { EventsService } from '../events.service';
import { HomesState } from '../homes/homes-state';
import { Home } from '../model/home';
import { DataService } from '../rest/data.service';
import { CacheStoreService } from '../storage/cache-store.service';
import { LocalService } from '../storage/local.service';
import { DeviceAddresses } from './device-addresses';
import { HomeConnection } from './home-connection';

describe('HomeConnection', () => {
  // The stored password of lake differs from the cloud's, so the log tells the two connections
  // apart. Nothing is stored for hill, which can connect only after a response.
  const cached: Record<string, string> = { lake: 'old' };
  // `beforeEach` does not reset these: a password that a test changes stays changed for the tests
  // after it.
  const passwords: Record<string, string> = { lake: 'new', hill: 'hill' };
  let home: string;
  let internet: string;
  /** To the broker. */
  let calls: string[];
  /** Requests to the cloud without a response yet. */
  let responses: (() => void)[];
  // Waiting for one timer lets the promise of `getADoc` and queued microtasks finish first.
  const settled = () => new Promise((done) => setTimeout(done));
  // `splice` empties the list before the callbacks run, so a request that a callback makes waits
  // for the next `respond`.
  const respond = () => responses.splice(0).forEach((next) => next());

  beforeEach(() => {
    home = 'lake';
    internet = 'online';
    calls = [];
    responses = [];
    const providers = [
      {
        provide: DeviceMqttService,
        useValue: {
          connect: (user: string, password: string) => calls.push(`${user} ${password}`),
          disconnect: () => calls.push('disconnect'),
          removeOthers: (ids: string[]) => {
            calls.push(`only ${ids.join()}`);
            // Reports that a subscription was removed, which the refusal test needs to see
            // `REFRESH_DEVICES`.
            return true;
          },
          subscribeDevicesForStatus: (id: string) => calls.push(`subscribe ${id}`),
        },
      },
      {
        provide: DataService,
        useValue: {
          background: {
            getAHomeBasic: (_id: string, ok: (home: Home) => void) =>
              responses.push(() => ok({ _id, display_name: _id, mqttPassword: passwords[_id]! })),
          },
          getHomeDevices: (_id: string, ok: (list: object) => void) =>
            responses.push(() => ok({ rooms: [], other_devices: [{ _id: '1', wd_id: 'lamp' }] })),
        },
      },
      {
        provide: CacheStoreService,
        useValue: {
          getADoc: (_type: string, id: string) =>
            Promise.resolve(cached[id] ? [{ pass: cached[id] }] : []),
          add: () => Promise.resolve(),
        },
      },
      {
        provide: LocalService,
        useValue: {
          getCurrentHome: () => home,
          getInternetStatus: () => internet,
          getUser: () => ({}),
        },
      },
      {
        provide: DeviceAddresses,
        useValue: { loadCached: () => undefined, refresh: () => undefined },
      },
      {
        provide: HomesState,
        useValue: { loadCached: () => undefined, updateCurrent: () => undefined },
      },
    ];
    TestBed.configureTestingModule({ providers });
  });

  it('connects with the stored password at once, and again with a newer one', async () => {
    const connection = TestBed.inject(HomeConnection);
    connection.open();
    // The first call has set the record to 'loading', so this one neither connects nor sends a
    // second request.
    connection.open();
    await settled();
    expect(calls).toEqual(['lake old']);
    expect(responses).toHaveLength(1);
    respond();
    connection.open();
    expect(calls).toEqual(['lake old', 'lake new']);
    expect(responses).toEqual([]);
  });

  it('repeats the request when the response lacks the password', async () => {
    vi.useFakeTimers();
    home = 'hill';
    const password = passwords.hill!;
    delete passwords.hill;
    TestBed.inject(HomeConnection).open();
    respond();
    // The retry timer runs within this second and queues a new request. `settled` cannot be used
    // here, since its own timer would be fake and never fire.
    await vi.advanceTimersByTimeAsync(1000);
    passwords.hill = password;
    respond();
    vi.useRealTimers();
    expect(calls).toEqual(['hill hill']);
  });

  it('loads the password of a home entered offline as soon as the cloud is back', async () => {
    internet = 'offline';
    TestBed.inject(HomeConnection).open();
    await settled();
    expect(responses).toEqual([]);
    // The event comes before the status changes, as in the app. If the handler called `open`
    // directly, it would still read 'offline' and request nothing.
    TestBed.inject(EventsService).publish('wubo_internet', 'online');
    internet = 'online';
    await settled();
    respond();
    expect(calls).toEqual(['lake old', 'lake new']);
  });

  it('loads password and devices again after the broker has refused the connection', async () => {
    const events = TestBed.inject(EventsService);
    TestBed.inject(HomeConnection).open();
    await settled();
    respond();
    calls = [];
    const refresh = vi.fn();
    events.subscribe('REFRESH_DEVICES', refresh);
    // Queues two requests, first for the home and then for its devices. They are answered in that
    // order, so a new connection is logged before 'only lamp'.
    events.publish('broker-refusal');
    respond();
    expect(calls, 'the password is the same').toEqual(['only lamp']);
    expect(refresh).toHaveBeenCalledWith({ deleted: 1 });
    passwords.lake = 'newest';
    events.publish('broker-refusal');
    respond();
    expect(calls.slice(1)).toEqual(['lake newest', 'only lamp']);
  });

  it('stops listening to devices that have left the home', () => {
    // Without topics in `info`, only the status subscription is made, and the fake broker needs no
    // further methods.
    TestBed.inject(HomeConnection).setHomeDevices([{ id: 'lamp', info: {} }]);
    expect(calls).toEqual(['only lamp', 'subscribe lamp']);
  });

  it('switches to another home and ignores late responses for the previous one', async () => {
    TestBed.inject(HomeConnection).open();
    // The stored password and the cloud's response for lake are both still pending here. Either
    // would add a connection for lake to the log if it were not dropped.
    home = 'hill';
    TestBed.inject(EventsService).publish('__entered_home');
    await settled();
    respond();
    expect(calls).toEqual(['disconnect', 'hill hill']);
  });
});
