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
  const cached: Record<string, string> = { lake: 'old' };
  const passwords: Record<string, string> = { lake: 'new', hill: 'hill' };
  let home: string;
  let internet: string;
  let did: string[];
  let answers: (() => void)[];
  const settled = () => new Promise((done) => setTimeout(done));
  /** The cloud answers what it was asked. */
  const answer = () => answers.splice(0).forEach((next) => next());

  beforeEach(() => {
    [home, internet, did, answers] = ['lake', 'online', [], []];
    const providers = [
      {
        provide: DeviceMqttService,
        useValue: {
          connect: (user: string, password: string) => did.push(`${user} ${password}`),
          disconnect: () => did.push('disconnect'),
          removeOthers: (ids: string[]) => {
            did.push(`only ${ids.join()}`);
            return true;
          },
        },
      },
      {
        provide: DataService,
        useValue: {
          background: {
            getAHomeBasic: (_id: string, ok: (home: Home) => void) =>
              answers.push(() => ok({ _id, display_name: _id, mqttPassword: passwords[_id]! })),
          },
          getHomeDevices: (_id: string, ok: (list: object) => void) =>
            answers.push(() => ok({ rooms: [], other_devices: [{ _id: '1', wd_id: 'lamp' }] })),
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
        useValue: { getCurrentHome: () => home, getInternetStatus: () => internet },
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

  it('connects with the known password at once and again with a newer one', async () => {
    const connection = TestBed.inject(HomeConnection);
    connection.open();
    connection.open();
    await settled();
    expect(did).toEqual(['lake old']);
    expect(answers).toHaveLength(1);
    answer();
    connection.open();
    expect(did).toEqual(['lake old', 'lake new']);
    expect(answers).toEqual([]);
  });

  it('reads a record that came by half again by itself', async () => {
    vi.useFakeTimers();
    home = 'hill';
    const password = passwords.hill!;
    delete passwords.hill;
    TestBed.inject(HomeConnection).open();
    answer();
    await vi.advanceTimersByTimeAsync(1000);
    passwords.hill = password;
    answer();
    vi.useRealTimers();
    expect(did).toEqual(['hill hill']);
  });

  it('reads the home that was entered without the cloud as soon as it answers', async () => {
    internet = 'offline';
    TestBed.inject(HomeConnection).open();
    await settled();
    expect(answers).toEqual([]);
    TestBed.inject(EventsService).publish('wubo_internet', 'online');
    internet = 'online';
    await settled();
    answer();
    expect(did).toEqual(['lake old', 'lake new']);
  });

  it('asks the cloud what is true when the broker does not want it', async () => {
    const events = TestBed.inject(EventsService);
    TestBed.inject(HomeConnection).open();
    await settled();
    answer();
    did = [];
    const refresh = vi.fn();
    events.subscribe('REFRESH_DEVICES', refresh);
    events.publish('broker-refusal');
    answer();
    expect(did, 'nobody has changed the password').toEqual(['only lamp']);
    expect(refresh).toHaveBeenCalledWith({ deleted: 1 });
    passwords.lake = 'newest';
    events.publish('broker-refusal');
    answer();
    expect(did.slice(1)).toEqual(['lake newest', 'only lamp']);
  });

  it('goes over to another home and hears no late answer for the one before', async () => {
    TestBed.inject(HomeConnection).open();
    home = 'hill';
    TestBed.inject(EventsService).publish('__entered_home');
    await settled();
    answer();
    expect(did).toEqual(['disconnect', 'hill hill']);
  });
});
