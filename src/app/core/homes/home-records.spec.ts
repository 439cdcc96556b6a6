import { TestBed } from '@angular/core/testing';
import { EventsService } from '../events.service';
import { RoomsDeviceList, UserDevice } from '../model/device';
import { Err, Ok } from '../model/http-error';
import { DataService } from '../rest/data.service';
import { sanitize } from '../rest/schema';
import { LocalService } from '../storage/local.service';
import { HomeRecords } from './home-records';
import { HomeCache } from './home-cache';

const fan = { _id: 'r-fan', wd_id: 'fan', device_name: 'Fan' } as UserDevice;
const lamp = { _id: 'r-lamp', wd_id: 'lamp', device_name: 'Lamp' } as UserDevice;
const listOf = (...devices: UserDevice[]): RoomsDeviceList => ({
  rooms: [{ room_id: 'hall', room_name: 'Hall', devices }],
  other_devices: [],
});

describe('HomeRecords', () => {
  let records: HomeRecords;
  let local: LocalService;
  let asked: { home: string; ok: Ok<RoomsDeviceList>; err: Err }[];
  const enter = (home: string) => {
    local.setCurrentHome(home);
    TestBed.inject(EventsService).publish('__entered_home');
  };
  const nameOf = (id: string) => records.find('devices', id)?.device_name;
  const settle = () => new Promise((done) => setTimeout(done));

  beforeEach(() => {
    localStorage.clear();
    asked = [];
    local = TestBed.inject(LocalService);
    local.setCurrentHome('lake');
    records = TestBed.inject(HomeRecords);
    vi.spyOn(TestBed.inject(DataService).background, 'getSboards').mockImplementation(
      (home, ok, err) => void asked.push({ home, ok, err }),
    );
  });

  it('shows what the phone knows until the cloud answers, also when it never does', async () => {
    TestBed.inject(HomeCache).save('devices', 'lake', listOf(fan));
    records.refresh(['devices']);
    asked[0]!.err();
    await vi.waitFor(() => expect(records.devices.status()).toBe('read'));
    expect(nameOf('r-fan')).toBe('Fan');
    // What the cache lacks may be there all the same.
    expect(records.isGone('devices', 'r-lamp')).toBe(false);
  });

  it('lets nothing of one home pass for that of the next', async () => {
    records.refresh(['devices']);
    enter('hill');
    records.refresh(['devices']);
    asked[0]!.ok(listOf(fan));
    await settle();
    expect(nameOf('r-fan')).toBeUndefined();
    asked[1]!.ok(listOf(lamp));
    expect([asked[1]!.home, nameOf('r-lamp')]).toEqual(['hill', 'Lamp']);
    expect(await TestBed.inject(HomeCache).load('devices', 'lake')).toBeUndefined();
  });

  it('knows the home of whoever has just signed in', () => {
    enter('');
    local.setUser({ _id: 'asha', default_home: 'hill' });
    TestBed.inject(EventsService).publish('signed-in');
    expect(records.home()).toBe('hill');
  });

  it('asks again when an answer under way cannot know of a change', () => {
    records.refresh(['devices']);
    asked[0]!.ok(listOf(fan, lamp));
    records.refresh(['devices']);
    records.change('devices', 'r-fan', { device_name: 'Big Fan' });
    asked[1]!.ok(listOf(fan, lamp));
    expect(nameOf('r-fan')).toBe('Big Fan');
    asked[2]!.ok(listOf({ ...fan, device_name: 'Big Fan' }, lamp));
    expect(nameOf('r-fan')).toBe('Big Fan');
  });

  it('takes for gone only what a whole list of the cloud lacks', async () => {
    records.refresh(['devices']);
    const broken = { rooms: [{ room_id: 'hall', devices: [{ ...fan }, { wd_id: 'lamp' }] }] };
    const device = { _id: 'id', wd_id: 'id' } as const;
    const partial = sanitize({ rooms: [{ room_id: 'id', devices: [device] }] }, broken);
    asked[0]!.ok(partial as RoomsDeviceList);
    expect(records.isGone('devices', 'r-lamp')).toBe(false);
    expect(await TestBed.inject(HomeCache).load('devices', 'lake')).toBeUndefined();
    records.refresh(['devices']);
    asked[1]!.ok(listOf(fan));
    expect(records.isGone('devices', 'r-lamp')).toBe(true);
  });

  it('reads for a screen to come once, and for that home alone', () => {
    records.prefetch(['devices']);
    records.refresh(['devices']);
    expect(asked).toHaveLength(1);
    records.prefetch(['devices']);
    enter('hill');
    records.refresh(['devices']);
    expect(asked.map(({ home }) => home)).toEqual(['lake', 'lake', 'hill']);
  });

  it('reads again only what is older than the screen allows', () => {
    records.refresh(['devices'], 1000);
    asked[0]!.ok(listOf(fan));
    records.refresh(['devices'], 60_000);
    expect(asked).toHaveLength(1);
    TestBed.inject(EventsService).publish('REFRESH_DEVICES', { added: 1 });
    expect(asked).toHaveLength(2);
  });
});
