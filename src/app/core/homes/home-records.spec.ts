/*
 * Tests `HomeRecords` with requests that are answered by hand. A spy on `getSboards` stores the
 * `ok` and `err` of each call, so a test chooses when and in which order answers arrive, and the
 * length of `requests` shows how often the device list was loaded. The `save` tests start from an
 * outdated record, then follow the load, the sending and, after a lost response, a second load.
 */
import { TestBed } from '@angular/core/testing';
import { Say } from '../dialogs/say.service';
import { EventsService } from '../events.service';
import { RoomsDeviceList, UserDevice } from '../model/device';
import { Err, Ok } from '../model/http-error';
import { DataService } from '../rest/data.service';
import { sanitize } from '../rest/schema';
import { LocalService } from '../storage/local.service';
import { HomeRecords } from './home-records';
import { HomeCache, HomeListName } from './home-cache';
import { RecordEdit } from '../records/save-record';

/**
 * Records are looked up by `_id`, here `r-fan`, not by `wd_id`.
 */
const fan = { _id: 'r-fan', wd_id: 'fan', device_name: 'Fan' } as UserDevice;
const lamp = { _id: 'r-lamp', wd_id: 'lamp', device_name: 'Lamp' } as UserDevice;
const listOf = (...devices: UserDevice[]): RoomsDeviceList => ({
  rooms: [{ room_id: 'hall', room_name: 'Hall', devices }],
  other_devices: [],
});

describe('HomeRecords', () => {
  let records: HomeRecords;
  let local: LocalService;
  let requests: { home: string; ok: Ok<RoomsDeviceList>; err: Err }[];
  // The home must be stored before the event is published, because the handler reads it from
  // `LocalService`.
  const switchTo = (home: string) => {
    local.setCurrentHome(home);
    TestBed.inject(EventsService).publish('__entered_home');
  };
  const nameOf = (id: string) => records.find('devices', id)?.device_name;
  // Lets pending promise callbacks run, so that a late effect would show before the next check.
  const settle = () => new Promise((done) => setTimeout(done));

  beforeEach(() => {
    localStorage.clear();
    requests = [];
    local = TestBed.inject(LocalService);
    // Must come before `HomeRecords` is injected, which reads the current home when it is created.
    local.setCurrentHome('lake');
    records = TestBed.inject(HomeRecords);
    vi.spyOn(TestBed.inject(DataService).background, 'getSboards').mockImplementation(
      (home, ok, err) => void requests.push({ home, ok, err }),
    );
  });

  it('shows cached records until the cloud responds, or when it does not', async () => {
    TestBed.inject(HomeCache).save('devices', 'lake', listOf(fan));
    records.refresh(['devices']);
    // The failure arrives while the cache is still being read. It is held back until that ends, so
    // the status becomes "loaded" and not "failed".
    requests[0]!.err();
    await vi.waitFor(() => expect(records.devices.status()).toBe('loaded'));
    expect(nameOf('r-fan')).toBe('Fan');
    // The cache may be out of date.
    expect(records.isGone('devices', 'r-lamp')).toBe(false);
  });

  it('keeps the records of two homes apart', async () => {
    records.refresh(['devices']);
    switchTo('hill');
    records.refresh(['devices']);
    // The answer for lake comes after the switch to hill. It must neither show up in hill nor be
    // cached, as the last check confirms.
    requests[0]!.ok(listOf(fan));
    await settle();
    expect(nameOf('r-fan')).toBeUndefined();
    requests[1]!.ok(listOf(lamp));
    expect([requests[1]!.home, nameOf('r-lamp')]).toEqual(['hill', 'Lamp']);
    expect(await TestBed.inject(HomeCache).load('devices', 'lake')).toBeUndefined();
  });

  it('uses the home of a new user after signing in', () => {
    switchTo('');
    local.setUser({ _id: 'asha', default_home: 'hill' });
    TestBed.inject(EventsService).publish('signed-in');
    expect(records.home()).toBe('hill');
  });

  it('repeats a request that was under way during a change', () => {
    records.refresh(['devices']);
    requests[0]!.ok(listOf(fan, lamp));
    records.refresh(['devices']);
    // The second request was sent before this change, so its answer may still have the old name.
    // It is dropped, and a third request is made.
    records.change('devices', 'r-fan', { device_name: 'Big Fan' });
    requests[1]!.ok(listOf(fan, lamp));
    expect(nameOf('r-fan')).toBe('Big Fan');
    requests[2]!.ok(listOf({ ...fan, device_name: 'Big Fan' }, lamp));
    expect(nameOf('r-fan')).toBe('Big Fan');
  });

  it('considers a record gone only when a complete list lacks it', async () => {
    records.refresh(['devices']);
    // The second device has no `_id`, so `sanitize` returns a list that does not count as intact.
    const broken = { rooms: [{ room_id: 'hall', devices: [{ ...fan }, { wd_id: 'lamp' }] }] };
    const device = { _id: 'id', wd_id: 'id' } as const;
    const partial = sanitize({ rooms: [{ room_id: 'id', devices: [device] }] }, broken);
    requests[0]!.ok(partial as RoomsDeviceList);
    expect(records.isGone('devices', 'r-lamp')).toBe(false);
    // An incomplete list is not cached either, as it would hide the lamp at the next start.
    expect(await TestBed.inject(HomeCache).load('devices', 'lake')).toBeUndefined();
    records.refresh(['devices']);
    requests[1]!.ok(listOf(fan));
    expect(records.isGone('devices', 'r-lamp')).toBe(true);
  });

  it('takes no record for deleted after a creation, even right after a prefetch', () => {
    records.prefetch(['devices']);
    requests[0]!.ok(listOf(fan));
    // A complete list lacks this id, so it counts as deleted until `invalidate` forgets that
    // answer.
    expect(records.isGone('rooms', 'new-room')).toBe(true);
    records.invalidate('devices');
    expect(records.isGone('rooms', 'new-room')).toBe(false);
    // `invalidate` loads directly; going through `refresh` would have skipped the request because
    // of the fresh prefetch.
    expect(requests).toHaveLength(2);
  });

  it('uses a prefetched list once, and only for the same home', () => {
    records.prefetch(['devices']);
    records.refresh(['devices']);
    // The first `refresh` uses up the prefetch and sends nothing itself.
    expect(requests).toHaveLength(1);
    records.prefetch(['devices']);
    switchTo('hill');
    // Switching homes clears the prefetch marks, so hill gets its own request although lake's
    // prefetch is recent.
    records.refresh(['devices']);
    expect(requests.map(({ home }) => home)).toEqual(['lake', 'lake', 'hill']);
  });

  it('loads a list again only when it is older than `maxAgeMs`', () => {
    records.refresh(['devices'], 1000);
    requests[0]!.ok(listOf(fan));
    // The list is younger than a minute, so nothing is sent; the event below loads it whatever its
    // age.
    records.refresh(['devices'], 60_000);
    expect(requests).toHaveLength(1);
    TestBed.inject(EventsService).publish('REFRESH_DEVICES', { added: 1 });
    expect(requests).toHaveLength(2);
  });

  describe('save', () => {
    const isBig = ({ device_name }: Partial<UserDevice>) => device_name === 'Big Fan';
    const save = (
      send: RecordEdit<UserDevice, Partial<UserDevice>>['send'],
      related: readonly HomeListName[] = [],
    ) => {
      // Receives the sent content on success and 'failed' otherwise, so one list of calls also
      // shows that just one outcome was reported.
      const outcome = vi.fn();
      const build = ({ device_name }: UserDevice) => ({ device_name: `Big ${device_name}` });
      const edit = { build, send, isSaved: isBig };
      records.save('devices', 'r-fan', edit, related)(outcome, () => outcome('failed'));
      return outcome;
    };

    // If `build` used this outdated record, the content would be "Big Old" instead of "Big Fan".
    beforeEach(() => records.devices.value.set(listOf({ ...fan, device_name: 'Old' })));

    it('changes the newest record, also when a related list cannot be loaded', async () => {
      // Only the result of the first list, the one with the record itself, decides whether the
      // edit goes on.
      vi.spyOn(TestBed.inject(DataService).background, 'getIrAppliances').mockImplementation(
        (_home, _ok, err) => err(),
      );
      const outcome = save((_cloud, _content, ok) => ok(undefined), ['remotes']);
      requests[0]!.ok(listOf(fan));
      await vi.waitFor(() => expect(outcome.mock.calls).toEqual([[{ device_name: 'Big Fan' }]]));
    });

    it('sends nothing without the newest record', async () => {
      const say = vi.spyOn(TestBed.inject(Say), 'longToast').mockReturnValue();
      const send = vi.fn();
      const outcome = save(send);
      requests[0]!.err({ status: 500 });
      await vi.waitFor(() => expect(outcome.mock.calls).toEqual([['failed']]));
      expect(send).not.toHaveBeenCalled();
      expect(say).toHaveBeenCalledWith('common.newestNotLoaded');
    });

    it.each([
      ['Big Fan', { device_name: 'Big Fan' }],
      ['Fan', 'failed'],
    ])('looks after a lost response and finds %s', async (device_name, expected) => {
      // Status 0 leaves open whether the cloud saved the edit. The list is therefore loaded again,
      // and `isSaved` decides: "Big Fan" is a success, "Fan" a failure.
      const outcome = save((_cloud, _content, _ok, err) => err({ status: 0 }));
      requests[0]!.ok(listOf(fan));
      await vi.waitFor(() => expect(requests).toHaveLength(2));
      requests[1]!.ok(listOf({ ...fan, device_name }));
      await vi.waitFor(() => expect(outcome.mock.calls).toEqual([[expected]]));
    });
  });
});
