/*
 * Tests `HomesState` against requests that stay open until a test answers them. The mocked
 * `getUserHomes` and `getUser` only store their success callbacks in `lists` and `accounts`; a
 * test takes one out and calls it with a response. Responses can therefore come late, after a
 * local change, or not at all. Every test starts after one answered list, with lake as the current
 * and default home and hill beside it.
 */
import { TestBed } from '@angular/core/testing';
import { TyService } from '../cameras/ty.service';
import { EventsService } from '../events.service';
import { Home } from '../model/home';
import { makeErrObj, Ok } from '../model/http-error';
import { User } from '../model/user';
import { DataService } from '../rest/data.service';
import { LocalService } from '../storage/local.service';
import { HomesState } from './homes-state';

const lake = (more: Partial<Home> = {}): Home => ({
  _id: 'lake',
  display_name: 'Lake House',
  other_users: [{ _id: 'ravi', name: 'Ravi' }],
  ...more,
});

describe('HomesState', () => {
  let state: HomesState;
  let local: LocalService;
  /** Requests without a response yet. */
  let lists: Ok<Home[]>[];
  let accounts: Ok<User>[];

  beforeEach(async () => {
    localStorage.clear();
    lists = [];
    accounts = [];
    const ds = TestBed.inject(DataService);
    vi.spyOn(ds, 'getUserHomes').mockImplementation((ok) => void lists.push(ok));
    vi.spyOn(ds, 'getUser').mockImplementation((ok) => void accounts.push(ok));
    local = TestBed.inject(LocalService);
    // The handler of `__resumed` returns early without a token, so the tests that publish this
    // event depend on it.
    await local.setToken('x');
    local.setUser({ _id: 'asha', homes: ['lake', 'hill'], default_home: 'lake' });
    local.setDefaultHome('lake');
    state = TestBed.inject(HomesState);
    state.load(false);
    // Answering takes the request out of `lists`, so the next `shift` yields one that the test
    // itself has caused.
    lists.shift()!([lake(), { _id: 'hill', display_name: 'Hill Cottage' }]);
  });
  const names = () => state.homes()!.map(({ display_name }) => display_name);

  it('keeps a change when an older response arrives', () => {
    state.load(false);
    // Because a list is still loading, `change` requests another one, which makes the first
    // response obsolete.
    state.change('lake', { display_name: 'Lake Inn' });
    // If this older response were applied, the old name would return and Hill Cottage would
    // disappear.
    lists.shift()!([lake()]);
    expect(names()).toEqual(['Lake Inn', 'Hill Cottage']);
    lists.shift()!([lake({ display_name: 'Lake Inn' })]);
    expect(names()).toEqual(['Lake Inn']);
  });

  it('keeps fields of a single home, and reports homes that others have deleted', () => {
    state.updateCurrent(lake({ mqttPassword: 'secret', away_mode: true }));
    state.load(false);
    // The list has neither `mqttPassword` nor `away_mode`. They survive because each new record is
    // spread over the latest known one, while the name comes from the list.
    lists.shift()!([lake({ display_name: 'Lake Inn' })]);
    const shown = { display_name: 'Lake Inn', mqttPassword: 'secret', away_mode: true };
    expect(state.current()).toMatchObject(shown);
    expect(state.find('lake')).toMatchObject(shown);
    expect(['lake', 'hill'].map(state.isGone)).toEqual([false, true]);
  });

  it('does not report homes that the user has left', () => {
    state.remove(state.find('hill')!);
    expect(state.isGone('hill')).toBe(false);
    state.load(false);
    // A home stays marked as left here until a list contains it again, so its absence from this
    // list is no news.
    lists.shift()!([lake()]);
    expect(state.isGone('hill')).toBe(false);
  });

  it('learns from the next list whether a home was deleted whose response was lost', () => {
    const outcomes: string[] = [];
    // The request fails at once with an error that counts as a lost response. `leaving` therefore
    // calls neither callback yet, but requests a list.
    const remove = () =>
      state.leaving('hill', (_ok, err) => err(makeErrObj()))(
        () => outcomes.push('deleted'),
        () => outcomes.push('failed'),
      );
    remove();
    // Hill is still in the list, so the deletion did not happen and the original failure is passed
    // on.
    lists.shift()!([lake(), { _id: 'hill', display_name: 'Hill Cottage' }]);
    expect(outcomes).toEqual(['failed']);
    remove();
    // The cloud is away when the first list is requested.
    lists.length = 0;
    expect(state.isGone('hill')).toBe(false);
    // The departure waits under the id of the home, not for a certain request, so this later list
    // can settle it.
    state.load(false);
    lists.shift()!([lake()]);
    expect(outcomes).toEqual(['failed', 'deleted']);
  });

  it('applies the default home of the account, unless the user has just chosen another', () => {
    const isDefault = () => state.homes()!.map((home) => home.isDefault);
    TestBed.inject(EventsService).publish('__resumed', {});
    accounts.shift()!({ _id: 'asha', default_home: 'hill' });
    expect(isDefault()).toEqual([false, true]);
    state.refreshAccount();
    // The choice also makes the pending account request obsolete; otherwise its response would set
    // hill again.
    state.makeDefault('lake');
    accounts.shift()!({ _id: 'asha', default_home: 'hill' });
    expect(isDefault()).toEqual([true, false]);
    expect(local.getDefaultHome()).toBe('lake');
  });

  it('signs in to the camera platform for the current home, and out when no home is left', async () => {
    const ty = TestBed.inject(TyService);
    const calls: string[] = [];
    vi.spyOn(ty, 'isTyEnabled').mockReturnValue(true);
    vi.spyOn(ty, 'logout').mockImplementation(async () => void calls.push('out'));
    vi.spyOn(ty, 'getTyHomeId').mockImplementation(async (quiet) => {
      // Records the home at the moment of the call, which proves that `switchTo` stores the new
      // home before it signs in.
      calls.push(`${local.getCurrentHome()}${quiet ? ' quietly' : ''}`);
      return '';
    });
    state.switchTo(state.find('hill')!);
    expect(calls.splice(0)).toEqual(['out', 'hill quietly']);
    // The sign-in may have failed without a connection.
    const events = TestBed.inject(EventsService);
    events.publish('wubo_internet', 'online');
    await Promise.resolve();
    events.publish('__resumed', {});
    expect(calls.splice(0)).toEqual(['hill quietly', 'hill quietly']);
    state.load(false);
    // The two events have requested lists too. `pop` takes the newest request, as responses to the
    // earlier ones would be ignored.
    lists.pop()!([]);
    expect(calls.splice(0)).toEqual(['out']);
    // The user creates a home, or others let them in.
    local.setCurrentHome('mill');
    // The first call enters mill and signs in. The second finds the same id and only changes the
    // name, so one sign-in is expected.
    for (const display_name of ['Mill', 'Old Mill'])
      state.updateCurrent({ _id: 'mill', display_name });
    expect(calls).toEqual(['mill quietly']);
  });
});
