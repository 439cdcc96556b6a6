import { signal } from '@angular/core';
import { TestBed } from '@angular/core/testing';
import { HomeRecords } from '../../core/homes/home-records';
import { Airing, ProviderChannelMap } from '../../core/model/guide';
import { Err, Ok } from '../../core/model/http-error';
import { Codeset, IrAppliance } from '../../core/model/infrared';
import { DataService } from '../../core/rest/data.service';
import { homeSetTopBox } from './home-set-top-box';

interface Asked<Answer> {
  of: string;
  ok: Ok<Answer>;
  err: Err;
}

const record = { _id: 'box', name: 'Box', type: 'Set Top Box' };
const airing = (_id: string) => ({ _id }) as Airing;

/** A box whose cloud answers when the test says so. */
function boxOf(first: Partial<IrAppliance>) {
  const appliance = signal<IrAppliance>({ ...record, ...first });
  const codesets: Asked<Codeset[]>[] = [];
  const maps: Asked<ProviderChannelMap>[] = [];
  const reminders: Asked<{ _id: string; upid?: Airing }[]>[] = [];
  const background: Partial<DataService> = {
    getRemoteFromDb: (of, ok, err) => codesets.push({ of: of ?? '', ok: (all) => ok(all), err }),
    getProviderMap: (of, ok, err) => maps.push({ of, ok, err }),
    getReminders: (of, ok, err) => reminders.push({ of, ok, err }),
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
  const meta = { one: { channelname: 'One', source2_channel_id: ['1'] } };
  const box = TestBed.runInInjectionContext(() =>
    homeSetTopBox('box', [{}, {}, {}, { channels: meta }]),
  );
  TestBed.tick();
  return { box, appliance, codesets, maps, reminders };
}

it('obeys the remote of today', () => {
  const { box, appliance, codesets } = boxOf({ remote_codeset: 'old' });
  codesets[0]!.ok([{ _id: 'old' }]);
  appliance.update((known) => ({ ...known, remote_codeset: 'new' }));
  TestBed.tick();
  expect([codesets.at(-1)!.of, box.codeset()]).toEqual(['new', undefined]);
  codesets.at(-1)!.ok([{ _id: 'new' }]);
  expect(box.codeset()?._id).toBe('new');
});

describe('the numbers of its provider', () => {
  beforeEach(() => void vi.useFakeTimers());
  afterEach(() => void vi.useRealTimers());

  it('are read again for whoever needs them after a failure', async () => {
    const { box, maps } = boxOf({ stb_provider_id: 'cable' });
    const [came, hear] = [box.whenNumbersLoaded(), vi.fn()];
    void came.then(hear);
    maps[0]!.err();
    await vi.advanceTimersByTimeAsync(100);
    expect(maps.map(({ of }) => of)).toEqual(['cable', 'cable']);
    expect(hear).not.toHaveBeenCalled();
    maps[1]!.ok([{ '1': '101' }, { '101': '1' }, {}]);
    await vi.advanceTimersByTimeAsync(100);
    expect(hear).toHaveBeenCalled();
    expect(box.numberOf('one')).toBe('101');
  });

  it('keep nobody waiting for long', async () => {
    const hear = vi.fn();
    void boxOf({ stb_provider_id: 'cable' }).box.whenNumbersLoaded().then(hear);
    await vi.advanceTimersByTimeAsync(5000);
    expect(hear).toHaveBeenCalled();
  });
});

it('keeps a reminder that was set while the list of them was on its way', () => {
  const { box, reminders } = boxOf({});
  const shown = () => box.reminders.value()?.map(({ _id }) => _id);
  box.reminders.load();
  box.reminders.value.set([airing('new')]);
  box.reminders.markChanged();
  reminders[0]!.ok([{ _id: '1', upid: airing('old') }]);
  expect(shown()).toEqual(['new']);
  // The cloud is asked again; what has no airing any more is left out.
  reminders[1]!.ok([
    { _id: '1', upid: airing('old') },
    { _id: '2', upid: airing('new') },
    { _id: '3' },
  ]);
  expect(shown()).toEqual(['old', 'new']);
});
