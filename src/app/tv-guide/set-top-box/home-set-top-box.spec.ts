/*
 * Tests how a home's set-top box loads its codeset, channel numbers and reminders. createBox
 * builds the box on a fake cloud that answers nothing by itself: it records each request, and the
 * test calls ok or err when it wants the response to arrive. This makes late, failed and outdated
 * responses repeatable.
 */
import { signal } from '@angular/core';
import { TestBed } from '@angular/core/testing';
import { HomeRecords } from '../../core/homes/home-records';
import { Airing, ProviderChannelMap } from '../../core/model/guide';
import { Err, Ok } from '../../core/model/http-error';
import { Codeset, IrAppliance } from '../../core/model/infrared';
import { DataService } from '../../core/rest/data.service';
import { homeSetTopBox } from './home-set-top-box';

/**
 * A recorded request: its id, and the callbacks with which the test answers it.
 */
interface FakeRequest<Answer> {
  id: string;
  ok: Ok<Answer>;
  err: Err;
}

const record = { _id: 'box', name: 'Box', type: 'Set Top Box' };
/**
 * Only the id is filled in, as the tests compare nothing else; the cast hides the missing fields.
 */
const airing = (_id: string) => ({ _id }) as Airing;

/** Creates a set-top box with a fake cloud whose responses the test controls. */
function createBox(fields: Partial<IrAppliance>) {
  // A signal, so that a test can change the appliance after the box was created.
  const appliance = signal<IrAppliance>({ ...record, ...fields });
  const codesets: FakeRequest<Codeset[]>[] = [];
  const maps: FakeRequest<ProviderChannelMap>[] = [];
  const reminders: FakeRequest<{ _id: string; upid?: Airing }[]>[] = [];
  const background: Partial<DataService> = {
    getRemoteFromDb: (id, ok, err) => codesets.push({ id: id ?? '', ok: (all) => ok(all), err }),
    getProviderMap: (id, ok, err) => maps.push({ id, ok, err }),
    getReminders: (id, ok, err) => reminders.push({ id, ok, err }),
  };
  TestBed.configureTestingModule({
    providers: [
      { provide: DataService, useValue: { background } },
      {
        provide: HomeRecords,
        useValue: { find: () => appliance(), remotes: { value: signal({ appliances: [] }) } },
      },
    ],
  });
  // Links the channel key one to the id 1, which a provider map can then translate to a number
  // such as 101.
  const meta = { one: { channelname: 'One', source2_channel_id: ['1'] } };
  const box = TestBed.runInInjectionContext(() =>
    homeSetTopBox('box', [{}, {}, {}, { channels: meta }]),
  );
  // Runs pending effects, so that the first requests are recorded before the test answers them.
  TestBed.tick();
  return { box, appliance, codesets, maps, reminders };
}

it('loads the new codeset when its remote is replaced', () => {
  const { box, appliance, codesets } = createBox({ remote_codeset: 'old' });
  codesets[0]!.ok([{ _id: 'old' }]);
  appliance.update((current) => ({ ...current, remote_codeset: 'new' }));
  TestBed.tick();
  // Until the new codeset arrives there must be none, rather than the one of the old remote.
  expect([codesets.at(-1)!.id, box.codeset()]).toEqual(['new', undefined]);
  codesets.at(-1)!.ok([{ _id: 'new' }]);
  expect(box.codeset()?._id).toBe('new');
});

describe('whenReady', () => {
  beforeEach(() => void vi.useFakeTimers());
  afterEach(() => void vi.useRealTimers());

  it('retries after a failure', async () => {
    const { box, codesets, maps } = createBox({ stb_provider_id: 'cable' });
    // Answers the codeset, so that only the channel numbers can still hold up whenReady.
    codesets[0]!.ok([]);
    const onLoaded = vi.fn();
    void box.whenReady().then(onLoaded);
    maps[0]!.err();
    await vi.advanceTimersByTimeAsync(100);
    // The failed request was repeated for the same provider, and the promise is still pending.
    expect(maps.map(({ id }) => id)).toEqual(['cable', 'cable']);
    expect(onLoaded).not.toHaveBeenCalled();
    maps[1]!.ok([{ '1': '101' }, { '101': '1' }, {}]);
    await vi.advanceTimersByTimeAsync(100);
    expect(onLoaded).toHaveBeenCalled();
    // From one to id 1 by the channel data, then from 1 to 101 by the map.
    expect(box.numberOf('one')).toBe('101');
  });

  it('waits as long as the numbers take, while keys wait a few seconds', async () => {
    const { box, codesets, maps } = createBox({ stb_provider_id: 'cable' });
    const onLoaded = vi.fn();
    void box.whenRemoteLoaded().then(() => onLoaded('remote'));
    void box.whenReady().then(() => onLoaded('all'));
    await vi.advanceTimersByTimeAsync(9000);
    // Neither request is answered after 9 seconds: whenRemoteLoaded has stopped waiting, whenReady
    // has not.
    expect(onLoaded.mock.calls).toEqual([['remote']]);
    codesets[0]!.ok([]);
    maps[0]!.ok([{}, {}, {}]);
    await vi.advanceTimersByTimeAsync(100);
    expect(onLoaded.mock.calls).toEqual([['remote'], ['all']]);
  });
});

it('keeps a reminder that was added while the list was loading', () => {
  const { box, reminders } = createBox({});
  const listed = () => box.reminders.value()?.map(({ _id }) => _id);
  box.reminders.load();
  // Imitates a change by the user while the first request is open: set the value, then mark it as
  // changed.
  box.reminders.value.set([airing('new')]);
  box.reminders.markChanged();
  // This response was requested before the change and lacks the new reminder, so it must not
  // replace the list.
  reminders[0]!.ok([{ _id: '1', upid: airing('old') }]);
  expect(listed()).toEqual(['new']);
  // Loaded again because of the change; reminders without an airing are left out.
  reminders[1]!.ok([
    { _id: '1', upid: airing('old') },
    { _id: '2', upid: airing('new') },
    { _id: '3' },
  ]);
  expect(listed()).toEqual(['old', 'new']);
});
