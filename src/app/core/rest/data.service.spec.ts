import { ErrorHandler } from '@angular/core';
import { TestBed } from '@angular/core/testing';
import { TestSimulatorLink } from '../../../test-providers';
import { AlertService } from '../dialogs/alert.service';
import { LoaderService } from '../dialogs/loader.service';
import { ToastService } from '../dialogs/toast.service';
import { Say } from '../dialogs/say.service';
import { EventsService } from '../events.service';
import { RoomSwitches } from '../model/device';
import { HttpErrorObject } from '../model/http-error';
import { CacheStoreService } from '../storage/cache-store.service';
import { LocalService } from '../storage/local.service';
import { CloudConnection } from './cloud-connection';
import { DataService } from './data.service';
import { HttpService } from './http.service';
import { SessionService } from './session.service';

type Answer = [status: number, body?: unknown] | 'silence';
interface Request {
  method: string;
  path: string;
  token: string | null;
  body: unknown;
}

describe('DataService', () => {
  let ds: DataService;
  let local: LocalService;
  let ps: CacheStoreService;
  /** What the cloud answers, and what it was asked. */
  let cloud: (request: Request) => Answer | Promise<Answer>;
  let asked: Request[];
  /** Whether the cloud is found by whoever looks for it. */
  let isThere: boolean;
  /** What callers heard, in order. */
  let heard: unknown[];
  let published: unknown[];
  const alerts = vi.fn(() => Promise.resolve());

  const ok = (answer: unknown, origin?: unknown) => heard.push(origin ? [answer, origin] : answer);
  const err = (failure?: HttpErrorObject) => heard.push({ failed: failure?.status });
  const until = (count: number) =>
    vi.waitFor(() => expect(heard).toHaveLength(count), { interval: 2 });

  beforeEach(async () => {
    localStorage.clear();
    [asked, heard, published, isThere] = [[], [], [], false];
    vi.stubGlobal('fetch', async (url: string, { method = 'GET', headers, body }: RequestInit) => {
      const token = new Headers(headers).get('Authorization');
      const path = url.split(/\/cloud\/(?:api\/v1\/)?/)[1]!;
      const request = { method, path, token, body: body && JSON.parse(body as string) };
      if (path !== 'ping') asked.push(request);
      const look: Answer = isThere ? [200, {}] : 'silence';
      const answer = path === 'ping' ? look : await cloud(request);
      if (answer === 'silence') throw new TypeError('Failed to fetch');
      return new Response(JSON.stringify(answer[1]), { status: answer[0] });
    });
    vi.spyOn(TestBed.inject(AlertService), 'showAlert').mockImplementation(alerts);
    alerts.mockClear();
    const toast = vi.spyOn(TestBed.inject(ToastService), 'bottomToast_Short');
    toast.mockImplementation(async (text) => {
      published.push(text);
      return document.createElement('ion-toast');
    });
    TestBed.inject(CloudConnection).recheckAfterMs = 0;
    TestBed.inject(HttpService).answered = 1;
    const events = TestBed.inject(EventsService);
    events.subscribe('relogin', (success) => published.push(success));
    events.subscribe('wubo_internet', (status) => published.push(status));
    local = TestBed.inject(LocalService);
    ps = TestBed.inject(CacheStoreService);
    ds = TestBed.inject(DataService);
    localStorage.setItem('wubo_internet', 'online');
    local.setUserLoginObject({ email: 'asha', password: 'lamp' });
    await local.setToken('old');
  });
  afterEach(async () => {
    // A look under way would count for the next test.
    isThere = true;
    await TestBed.inject(CloudConnection).isReachable();
    vi.unstubAllGlobals();
  });

  describe('a failed request', () => {
    const get = () => ds.getData('path', ok, err);
    const post = () => ds.postData('path', {}, ok, err);
    const put = () => ds.putData('path', {}, ok, err);
    const quiet = () => ds.postData('path', {}, ok, err, false, true);
    const silent = () => ds.getData('path', ok, err, true, true);
    const logout = () => ds.postLogout({}, ok, err);
    const body = { head: 'Wait', message: 'Busy' };
    const cases: [string, () => void, Answer, alert: string[] | null, offline?: boolean][] = [
      ['GET', get, [409, body], ['"Wait"', '"Busy"']],
      ['POST', post, [409, { err: 'Known already' }], ['HttpStatus.409', 'Known already']],
      ['POST', post, [424], ['HttpStatus.sorry', 'HttpStatus.unknown']],
      ['POST', post, [502, body], ['"Wait"', '"Busy"']],
      ['POST', post, [502, { a: 1 }], ['HttpStatus.502', 'HttpStatus.unknown']],
      ['quiet POST', quiet, [502, body], null],
      ['PUT', put, [409, body], null],
      ['PUT', put, [403, body], null],
      ['sign-out', logout, [401, 'Who?'], ['HttpStatus.401', '"Who?"']],
      ['GET', get, 'silence', null, true],
      ['PUT', put, 'silence', null, true],
      ['silent GET', silent, 'silence', null],
    ];
    it.each(cases)('%s (%#) ends once and says why', async (_, send, answer, alert, offline) => {
      cloud = () => answer;
      send();
      send();
      await until(2);
      const status = answer === 'silence' ? 0 : answer[0];
      expect(heard).toEqual([{ failed: status }, { failed: status }]);
      expect(asked).toHaveLength(2);
      expect(alerts.mock.calls).toEqual(alert ? [alert, alert] : []);
      expect(published).toEqual(offline ? ['offline'] : []);
    });
  });

  describe('a missing answer', () => {
    const get = () => ds.getData('path', ok, err);
    const background = () => ds.getData('path', ok, err, false);
    const post = () => ds.postData('path', {}, ok, err);
    const put = () => ds.putData('path', {}, ok, err);
    const word = 'CloudRequests.noAnswer';
    type Case = [what: string, () => void, there: boolean, heard: unknown, published: unknown[]];
    const cases: Case[] = [
      ['lost GET', get, true, 'found', []],
      ['lost POST', post, true, { failed: 0 }, ['online', 'CloudRequests.lostAnswer']],
      ['GET without the cloud', background, false, { failed: 0 }, []],
      ['POST without the cloud', post, false, { failed: 0 }, [word]],
      ['PUT without the cloud', put, false, { failed: 0 }, [word]],
    ];
    it.each(cases)('%s', async (_what, send, there, expected, said) => {
      if (!there) await TestBed.inject(CloudConnection).ping();
      isThere = there;
      cloud = () => (asked.length > 1 ? [200, 'found'] : 'silence');
      send();
      await until(1);
      expect([heard, published]).toEqual([[expected], said]);
    });
  });

  it('has either the answer or the failure heard, also when the listener fails', async () => {
    const report = vi.spyOn(TestBed.inject(ErrorHandler), 'handleError').mockReturnValue();
    const error = new Error('Unreadable');
    const fail = () => {
      throw error;
    };
    cloud = () => [200];
    ds.getData('path', fail, err);
    await vi.waitFor(() => expect(report.mock.calls).toEqual([[error]]));
    expect(heard).toEqual([]);
  });

  it('does not explain a refusal when the user reads that the home is no longer his', async () => {
    const say = TestBed.inject(Say);
    const session = { token: 'new', user: { _id: 'U' } };
    let isGone = true;
    TestBed.inject(EventsService).subscribe('forbidden', () =>
      Promise.resolve().then(() => isGone && say.gone('Gone')),
    );
    cloud = ({ path }) =>
      path === 'user/authenticate' ? [200, session] : [403, { err: `${isGone}` }];
    for (isGone of [true, false]) {
      ds.postDeleteRoom({ room: 'a' }, ok, err);
      ds.postTriggerIr({ device: 'a' }, ok, err);
      await vi.waitFor(() => expect(heard).toHaveLength(isGone ? 2 : 4));
    }
    await vi.waitFor(() => expect(alerts).toHaveBeenCalledTimes(2));
    expect(alerts).not.toHaveBeenCalledWith(expect.anything(), expect.stringContaining('true'));
  });

  describe('a refused token', () => {
    const session = { token: 'new', user: { _id: 'U' } };
    const signIn = 'user/authenticate';
    const logins = () => asked.filter(({ path }) => path === signIn).length;

    it('is renewed once for all requests, whatever their options, also for those refused late', async () => {
      cloud = async ({ path, token }) => {
        if (path === signIn) return [200, session];
        if (path === 'slow') await vi.waitFor(() => expect(local.getToken()).toBe('new'));
        return token === 'Bearer new' ? [200, path] : [401];
      };
      ds.background.getData('a', ok, err);
      ds.postData('b', {}, ok, err);
      ds.withOptions({ quiet: true }).putData('c', {}, ok, err);
      ds.getData('slow', ok, err);
      await until(4);
      expect(heard.toSorted()).toEqual(['a', 'b', 'c', 'slow']);
      expect(logins()).toBe(1);
    });

    it('is renewed without covering the application', async () => {
      const cover = vi.spyOn(TestBed.inject(LoaderService), 'showLoading');
      cloud = ({ path, token }) =>
        path === signIn ? [200, session] : [token === 'Bearer new' ? 200 : 401];
      ds.background.getData('a', ok, err, false);
      await until(1);
      expect([logins(), cover.mock.calls]).toEqual([1, []]);
    });

    it('is not renewed again for what the user may not do', async () => {
      cloud = ({ path }) => (path === signIn ? [200, session] : [403]);
      ds.getData('a', ok, err);
      await until(1);
      ds.getData('b', ok, err);
      await until(2);
      expect(heard).toEqual([{ failed: 403 }, { failed: 403 }]);
      expect(logins()).toBe(1);
    });

    type Case = [what: string, signIn: Answer, again: Answer, status: number, signedOut: boolean];
    const cases: Case[] = [
      ['a missing right', [200, session], [403], 403, false],
      ['a lost connection', [200, session], 'silence', 0, false],
      ['a sign-in without answer', 'silence', [200], 0, false],
      ['a failing cloud', [500], [200], 500, false],
      ['half a session', [200, { token: 'new' }], [200], 0, false],
      ['a second refusal', [200, session], [401], 401, true],
      ['refused credentials', [401], [200], 401, true],
    ];
    it.each(cases)('after %s', async (_what, reply, again, status, signedOut) => {
      cloud = ({ path, token }) =>
        path === signIn ? reply : token === 'Bearer old' ? [401] : again;
      ds.getData('a', ok, err);
      ds.getData('b', ok, err);
      await until(2);
      expect(heard).toEqual([{ failed: status }, { failed: status }]);
      expect(!local.getToken()).toBe(signedOut);
      expect(published.filter((each) => each === false)).toHaveLength(signedOut ? 1 : 0);
      expect(logins()).toBe(1);
    });

    it('signs nobody in who signed out meanwhile', async () => {
      cloud = async ({ path, token }) => {
        if (path !== signIn) return [token === 'Bearer old' ? 401 : 200];
        await local.logout();
        return [200, session];
      };
      ds.getData('a', ok, err);
      await until(1);
      expect(heard).toEqual([{ failed: 401 }]);
      expect(local.getToken()).toBe('');
    });

    it.each([
      ['GET', [200, ['a home']], { failed: 0 }],
      ['GET', [401], { failed: 401 }],
      ['POST', [401], { failed: 401 }],
      ['POST', [200, 'done'], { failed: 0 }],
    ] as const)('%s %j means nothing to the next user', async (verb, [status, body], expected) => {
      cloud = async () => {
        await TestBed.inject(SessionService).end();
        await local.setToken('next');
        return [status, body];
      };
      if (verb === 'GET') ds.getData('a', ok, err);
      else ds.postData('a', {}, ok, err);
      await until(1);
      expect(heard).toEqual([expected]);
      expect(asked).toHaveLength(1);
      expect(alerts).not.toHaveBeenCalled();
    });
  });

  describe('a read through the cache', () => {
    const fresh = [{ _id: 'C', name: 'New' }];
    const kept = [{ _id: 'cams_H_C', name: 'Old' }];
    type Case = [status: string, cached: boolean, cloud: Answer, heard: unknown[]];
    const cases: Case[] = [
      ['online', true, [200, fresh], [kept, [fresh, 'server']]],
      ['online', false, [200, fresh], [[fresh, 'server']]],
      ['online', true, 'silence', [kept]],
      ['online', false, 'silence', [{ failed: 0 }]],
      ['offline', true, [200, fresh], [kept]],
      ['offline', false, [200, fresh], [[]]],
    ];
    it.each(cases)('%s, cached: %s, cloud: %j', async (status, cached, answer, expected) => {
      localStorage.setItem('wubo_internet', status);
      if (cached) await ps.add('cams', 'H', { _id: 'C', name: 'Old' });
      cloud = async () => {
        if (cached) await until(1);
        return answer;
      };
      ds.getCameras('H', null, ok, err);
      await until(expected.length);
      await new Promise((later) => setTimeout(later, 5));
      expect(heard).toEqual(expected);
      if (expected.some((each) => Array.isArray(each) && each.includes('server'))) {
        expect(fresh).toEqual([{ _id: 'C', name: 'New' }]);
        expect(await ps.getADoc('cams', 'H')).toMatchObject([{ ...fresh[0], _id: 'cams_H_C' }]);
      }
    });

    it('hands the answer over although it cannot be stored', async () => {
      vi.spyOn(console, 'error').mockReturnValueOnce(undefined);
      vi.spyOn(ps, 'replaceAll').mockRejectedValue(new Error('Full'));
      cloud = () => [200, fresh];
      ds.getCameras('H', null, ok, err);
      await until(1);
      expect(heard).toEqual([[fresh, 'server']]);
    });

    it("keeps a room's switches in their places, with their devices", async () => {
      const devicesInfo = { lamp: { device_id: 'lamp' } };
      const switches = [
        { _id: 'S', name: 'Lamp', __v: 0, runn_hr: [1, 0, 4] },
        { _id: 'A', name: 'Fan' },
      ];
      cloud = () => [200, { switchAppliances: switches, devicesInfo }];
      const change = ({ switchAppliances: [lamp] }: RoomSwitches) =>
        heard.push((lamp!.name = 'Busy'));
      ds.getSwitchesInRoom('R', change, err);
      await vi.waitFor(async () =>
        expect(await ps.getADoc('switches_deviceMeta', 'R')).toHaveLength(1),
      );
      localStorage.setItem('wubo_internet', 'offline');
      ds.getSwitchesInRoom('R', ok, err);
      await until(2);
      const switchAppliances = [
        { _id: 'switches_R_S', name: 'Lamp' },
        { _id: 'switches_R_A', name: 'Fan' },
      ];
      expect(heard[1]).toEqual({ switchAppliances, devicesInfo, server: 's2' });
    });
  });

  describe('an answer that is not what it should be', () => {
    const [lamp, fan, nameless] = [{ _id: 'A' }, { _id: 'B' }, { name: 'Lamp' }];
    const channel = { source1_channel_id: '1' };
    const board = { _id: 'D', wd_id: 'd' };
    type Read = (then: typeof ok, otherwise: typeof err) => void;
    type Case = [what: string, ask: Read, good: object, half: object, type?: string, of?: string];
    const cases: Case[] = [
      ['homes', (...ends) => ds.getUserHomes(...ends), [lamp, fan], [lamp, nameless]],
      [
        'devices',
        (...ends) => ds.getSboards('H', ...ends, false, ''),
        { other_devices: [board] },
        { other_devices: [board, lamp] },
      ],
      [
        'cameras',
        (...ends) => ds.getCameras('H', null, ...ends),
        [lamp, fan],
        [lamp, nameless],
        'cams',
        'H',
      ],
      [
        'switches',
        (...ends) => ds.getSwitchesInRoom('R', ...ends),
        { switchAppliances: [lamp], devicesInfo: {} },
        { switchAppliances: [lamp, null], devicesInfo: {} },
        'switches',
        'R',
      ],
      [
        'remotes',
        (...ends) => ds.getIrAppliances('H', ...ends),
        { appliances: [lamp], devices: {} },
        { appliances: [lamp, nameless], devices: {} },
      ],
      [
        'a codeset',
        (...ends) => ds.getFullCodeSets('A', ...ends),
        [lamp],
        [lamp, nameless],
        'codeset',
        'A',
      ],
      [
        'channels',
        (...ends) => ds.getChannelGroupData(...ends),
        { channelLangs: { languages: [] }, channels: [channel] },
        { channelLangs: { languages: [] }, channels: [channel, nameless] },
        'channel',
      ],
    ];
    it.each(cases)('%s: what has no id is left out, and nothing of it kept', async (...row) => {
      isThere = true;
      const [, ask, good, half, type = 'none', of = ''] = row;
      const read = async (answer: unknown) => {
        cloud = ({ path }) => [200, path.includes('latest') ? {} : structuredClone(answer)];
        const before = heard.length;
        ask(ok, err);
        await until(before + 1);
        return JSON.stringify(heard.at(-1));
      };
      for (const bad of [null, 'text', 7, {}, [null], { channels: 'none' }])
        expect(await read(bad)).toBe('{"failed":0}');
      const shown = await read(half);
      expect(shown).not.toContain('failed');
      expect(shown).not.toMatch(/Lamp|null|none/);
      expect(await ps.getADoc(type, of)).toEqual([]);

      expect(await read(good)).not.toContain('failed');
      if (type !== 'none')
        await vi.waitFor(async () => expect(await ps.getADoc(type, of)).not.toEqual([]));
    });
  });

  it('encodes what goes into a query, but not the commas of lists', async () => {
    cloud = () => [200, []];
    ds.getSearchHome('TV & Fans', ok, err);
    ds.getCableProviders('a/b', null, 'IN', 10, 0, ok, err);
    ds.getSwitchesDetails(['S1', 'S2'], undefined, ok, err);
    await until(3);
    expect(asked.map(({ path }) => path)).toEqual([
      'homes/search_home_for_join?searchstr=TV%20%26%20Fans',
      'epg/searchProviders?searchString=a%2Fb&country=IN&limit=10&offset=0',
      'userdevices/basic_switch_details?rooms=&switch_appliances=S1,S2',
    ]);
  });

  it('asks for the energy of devices without changing their list, and nothing without any', async () => {
    const point = { _id: 9, avg_energy: 5 };
    cloud = () => [200, [point]];
    const body = { device_id: ['a', 'b'], timefrom: 0, timeto: 1, interval: 'today', hone_id: 'H' };
    ds.postGetEnergyData(body, ok, err);
    ds.postGetEnergyData({ ...body, device_id: [] }, ok, err);
    ds.postOfflineSync({ actions: [] }, ok, err);
    await until(3);
    expect(heard).toEqual([[], {}, [point]]);
    expect(asked.map((request) => request.body)).toEqual([{ ...body, device_id: 'a,b' }]);
    expect(body.device_id).toEqual(['a', 'b']);
  });

  it('answers the demonstration account its energy without the cloud', async () => {
    await local.setToken(`x.${btoa('{"is_demo":1}')}.x`);
    const request = { timefrom: 0, timeto: 1, hone_id: 'H' };
    for (const interval of ['today', 'month']) {
      ds.postGetEnergyData(
        { ...request, interval },
        (points) => {
          heard.push([points.length, points[0], points.at(-1)]);
          const largest = points.toSorted((a, b) => b.avg_energy - a.avg_energy)[0];
          if (interval === 'month') expect(largest).toEqual({ _id: 24, avg_energy: 147552441 });
        },
        err,
      );
    }
    expect(heard).toEqual([
      [19, { _id: 18, avg_energy: 1758584 }, { _id: 0, avg_energy: 513669 }],
      [31, { _id: 31, avg_energy: 12684037 }, { _id: 1, avg_energy: 56156422 }],
    ]);
  });

  it('fetches a remote again only for a newer version', async () => {
    let version = 1;
    cloud = ({ path }) =>
      path.startsWith('codesets/latest')
        ? [200, { current_version: version }]
        : [200, [{ _id: 'C', version }]];
    const read = async () => {
      const before = heard.length;
      ds.getRemoteFromDb(
        'C',
        (sets, refreshed) => heard.push([sets?.[0]?.version, refreshed]),
        err,
      );
      await vi.waitFor(async () => {
        expect(heard.length).toBeGreaterThan(before);
        expect(await ps.getPlainData('codeset_C')).toMatchObject({ version });
      });
    };
    await read();
    await read();
    version = 2;
    // The keys work at once; the newer ones come behind.
    await read();
    localStorage.setItem('wubo_internet', 'offline');
    await read();
    ds.getRemoteFromDb('D', ok, err);
    await until(6);
    expect(heard).toEqual([
      [1, undefined],
      [1, undefined],
      [1, undefined],
      [2, true],
      [2, undefined],
      { failed: 404 },
    ]);
    expect(asked.map(({ path }) => path.split('?')[0])).toEqual([
      'codesets',
      'codesets/latest_version',
      'codesets/latest_version',
      'codesets',
    ]);
  });

  it('keeps to the remote on the phone when the newer one cannot be fetched', async () => {
    cloud = ({ path }) =>
      path.startsWith('codesets/latest') ? [200, { current_version: 2 }] : [500, {}];
    const kept = { _id: 'C', version: 1 };
    await ps.downloadRemote(kept);
    ds.getRemoteFromDb('C', (sets, refreshed) => ok([sets?.[0]?.version, refreshed]), err);
    await vi.waitFor(() => expect(asked).toHaveLength(2));
    expect(heard).toEqual([[1, undefined]]);
  });

  it('tells once whether a device answers, and then stops listening', async () => {
    vi.useFakeTimers();
    cloud = () => 'silence';
    vi.spyOn(console, 'info').mockReturnValue(undefined);
    const events = TestBed.inject(EventsService);
    const [present, absent] = [{ on_available: false }, { on_available: true }];
    const found = ds.testConnection('10.0.0.7', 'lamp', 'K', present);
    const missed = ds.testConnection('10.0.0.8', 'fan', 'K', absent);
    const miss = expect(missed).rejects.toThrow('fan');
    events.publish('_mqt', { device_id: 'lamp', data: {} });
    expect(await found).toBe(1);
    await vi.advanceTimersByTimeAsync(40_000);
    await miss;
    vi.useRealTimers();
    expect([present, absent]).toMatchObject([{ on_available: true }, { on_available: false }]);
    expect(events.publish('_mqt', { device_id: 'fan', data: {} })).toBeNull();
  });

  it('lets a phone with vibration acknowledge a command', async () => {
    const phone = TestBed.inject(TestSimulatorLink);
    phone.state = { platform: 'android' };
    cloud = () => [200];
    ds.postTriggerCurtain({ type: 'curtain', UDid: 'U', act_type: 'cart_up' }, ok, err);
    await until(1);
    expect(phone.reports).toEqual([['vibration', { durationMs: 30 }]]);
  });
});
