/*
 * Checks the cloud API of `DataService`, together with the services it injects, against a stub in
 * place of `fetch`. Tests set `cloud` to decide the responses, then send calls whose callbacks
 * `ok` and `err` append to `results`, and wait for the expected count. The stub logs what was sent
 * in `requests`, while toasts and events go to `published`, so tests can compare both number and
 * order. The setup resets this shared state and stores credentials and the token `old`; the
 * teardown lets open pings finish before the stub is removed.
 */
import { ErrorHandler } from '@angular/core';
import { TestBed } from '@angular/core/testing';
import { TestSimulatorLink } from '../../../test-providers';
import { AlertService } from '../dialogs/alert.service';
import { delay } from '../delay';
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

/**
 * A status with an optional body, or `no response`, for which the stub throws as a failed network
 * would.
 */
type Answer = [status: number, body?: unknown] | 'no response';
/**
 * `path` has lost its base URL but keeps its query; `token` is the whole header, so tests compare
 * it with `Bearer old`, not with `old`.
 */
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
  /** Returns the cloud's response to a request. */
  let cloud: (request: Request) => Answer | Promise<Answer>;
  /** What the cloud received, without pings. */
  let requests: Request[];
  /** Whether pings get a response. */
  let isCloudReachable: boolean;
  /** What `ok` and `err` were called with, in order. */
  let results: unknown[];
  /** Toasts, and events about the connection and the session. */
  let published: unknown[];
  // One mock serves the whole suite, so the setup has to clear it; otherwise alerts of earlier
  // tests would count.
  const alerts = vi.fn(() => Promise.resolve());

  // Keeps the second argument if there is one: a cached answer is recorded bare, one from the
  // cloud as `[answer, 'server']`.
  const ok = (answer: unknown, origin?: unknown) =>
    results.push(origin ? [answer, origin] : answer);
  // Reduces a failure to its status, so `{ failed: 0 }` in an expectation means that there was no
  // usable response.
  const err = (failure?: HttpErrorObject) => results.push({ failed: failure?.status });
  // Waits for exactly this count. If more results arrive between two polls, it times out instead
  // of passing.
  const untilResults = (count: number) =>
    vi.waitFor(() => expect(results).toHaveLength(count), { interval: 2 });

  beforeEach(async () => {
    localStorage.clear();
    requests = [];
    results = [];
    published = [];
    isCloudReachable = false;
    // Replaces the network for one test. Pings depend on `isCloudReachable` alone; other requests
    // are logged and then handed to `cloud`.
    vi.stubGlobal('fetch', async (url: string, { method = 'GET', headers, body }: RequestInit) => {
      const token = new Headers(headers).get('Authorization');
      // Keeps what follows `/cloud/` or `/cloud/api/v1/`: a URL ending in
      // `/cloud/api/v1/homes/new` gives `homes/new`.
      const path = url.split(/\/cloud\/(?:api\/v1\/)?/)[1]!;
      const request = { method, path, token, body: body && JSON.parse(body as string) };
      // Logged before `cloud` is asked, so inside `cloud` the current request is already counted
      // in `requests.length`.
      if (path !== 'ping') requests.push(request);
      const pingAnswer: Answer = isCloudReachable ? [200, {}] : 'no response';
      // Awaited, so that a test can hold a response back until something else has happened.
      const answer = path === 'ping' ? pingAnswer : await cloud(request);
      // `fetch` rejects with a `TypeError` when the network fails, whereas an error status such as
      // 500 still resolves.
      if (answer === 'no response') throw new TypeError('Failed to fetch');
      // Without a body, as in `[424]`, `JSON.stringify` returns undefined and the response is
      // empty.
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
    TestBed.inject(HttpService).responseCount = 1;
    const events = TestBed.inject(EventsService);
    // Both events go into the same list as the toasts, so one expectation can check their order,
    // for example `online` before the toast about a lost answer.
    events.subscribe('relogin', (success) => published.push(success));
    events.subscribe('wubo_internet', (status) => published.push(status));
    local = TestBed.inject(LocalService);
    ps = TestBed.inject(CacheStoreService);
    ds = TestBed.inject(DataService);
    localStorage.setItem('wubo_internet', 'online');
    local.setUserLoginObject({ email: 'asha', password: 'lamp' });
    // Tests refuse this token and accept `new`, which is how they tell a first attempt from one
    // after a renewal.
    await local.setToken('old');
  });
  afterEach(async () => {
    // A pending ping would affect the next test.
    isCloudReachable = true;
    // Has to finish before the next line restores the real `fetch`, or a late ping would go out to
    // the network.
    await TestBed.inject(CloudConnection).isReachable();
    vi.unstubAllGlobals();
  });

  describe('a failed request', () => {
    const get = () => ds.getData('path', ok, err);
    const post = () => ds.postData('path', {}, ok, err);
    const put = () => ds.putData('path', {}, ok, err);
    const quiet = () => ds.postData('path', {}, ok, err, false, true);
    const silent = () => ds.getData('path', ok, err, true, true);
    // `background` is quiet, but the later option replaces that, so this call is expected to show
    // its alert.
    const withLaterOptions = () =>
      ds.background.withOptions({ quiet: false }).getData('path', ok, err);
    const logout = () => ds.postLogout({}, ok, err);
    const body = { head: 'Wait', message: 'Busy' };
    // `alert` holds the expected heading and text, or null for none. `offline` tells that the
    // event of that name is expected. A body with `head` and `message` supplies both texts; one
    // with `err` supplies the text below a heading for the status; other bodies lead to a general
    // text.
    const cases: [string, () => void, Answer, alert: string[] | null, offline?: boolean][] = [
      ['GET', get, [409, body], ['"Wait"', '"Busy"']],
      ['POST', post, [409, { err: 'Known already' }], ['HttpStatus.409', 'Known already']],
      ['POST', post, [424], ['HttpStatus.sorry', 'HttpStatus.unknown']],
      ['POST', post, [502, body], ['"Wait"', '"Busy"']],
      ['POST', post, [502, { a: 1 }], ['HttpStatus.502', 'HttpStatus.unknown']],
      ['quiet POST', quiet, [502, body], null],
      ['GET with later options', withLaterOptions, [409, body], ['"Wait"', '"Busy"']],
      ['PUT', put, [409, body], null],
      ['PUT', put, [403, body], null],
      ['sign-out', logout, [401, 'Who?'], ['HttpStatus.401', '"Who?"']],
      ['GET', get, 'no response', null, true],
      ['PUT', put, 'no response', null, true],
      ['silent GET', silent, 'no response', null],
    ];
    it.each(cases)(
      '%s (%#) fails once, with its alert',
      async (_, send, answer, alert, offline) => {
        cloud = () => answer;
        // Sent twice at once, to show that the two failures are handled separately: each has its
        // own result and alert, but the `offline` event comes once.
        send();
        send();
        await untilResults(2);
        // A missing response reaches `err` as status 0.
        const status = answer === 'no response' ? 0 : answer[0];
        expect(results).toEqual([{ failed: status }, { failed: status }]);
        // Two calls and two requests: none of these failures is followed by another attempt.
        expect(requests).toHaveLength(2);
        expect(alerts.mock.calls).toEqual(alert ? [alert, alert] : []);
        expect(published).toEqual(offline ? ['offline'] : []);
      },
    );
  });

  describe('a missing response', () => {
    const get = () => ds.getData('path', ok, err);
    const background = () => ds.getData('path', ok, err, false);
    const post = () => ds.postData('path', {}, ok, err);
    const put = () => ds.putData('path', {}, ok, err);
    const noAnswer = 'CloudRequests.noAnswer';
    type Case = [
      what: string,
      () => void,
      isReachable: boolean,
      result: unknown,
      messages: unknown[],
    ];
    // With a reachable cloud, a lost GET is sent again and succeeds. A lost POST may already have
    // taken effect, so it fails with status 0 and a message. The background GET fails without any
    // message.
    const cases: Case[] = [
      ['lost GET', get, true, 'found', []],
      ['lost POST', post, true, { failed: 0 }, ['online', 'CloudRequests.lostAnswer']],
      ['GET without the cloud', background, false, { failed: 0 }, []],
      ['POST without the cloud', post, false, { failed: 0 }, [noAnswer]],
      ['PUT without the cloud', put, false, { failed: 0 }, [noAnswer]],
    ];
    it.each(cases)('%s', async (_what, send, isReachable, expected, messages) => {
      // The stub leaves this ping unanswered, because `isCloudReachable` is still false here, so
      // the connection has failed before the request is sent.
      if (!isReachable) await TestBed.inject(CloudConnection).ping();
      isCloudReachable = isReachable;
      // Just the first request is lost. A repeated one would return `found`, so `{ failed: 0 }`
      // also proves that nothing was repeated.
      cloud = () => (requests.length > 1 ? [200, 'found'] : 'no response');
      send();
      await untilResults(1);
      expect([results, published]).toEqual([[expected], messages]);
    });
  });

  it('does not call `err` when `ok` throws', async () => {
    // Mocked, so that the expected error is recorded here instead of being reported as an
    // unhandled one.
    const report = vi.spyOn(TestBed.inject(ErrorHandler), 'handleError').mockReturnValue();
    const error = new Error('Unreadable');
    const fail = () => {
      throw error;
    };
    cloud = () => [200];
    ds.getData('path', fail, err);
    // Waits until the error has reached the handler; only then does an empty `results` show that
    // `err` was left out.
    await vi.waitFor(() => expect(report.mock.calls).toEqual([[error]]));
    expect(results).toEqual([]);
  });

  it('does not explain a 403 when the user is told that the home is gone', async () => {
    const say = TestBed.inject(Say);
    const session = { token: 'new', user: { _id: 'U' } };
    let isGone = true;
    // Answers a moment later, as a page would that first has to look the home up. A falsy result
    // means that the user has been told nothing yet, so the refusal still needs its explanation.
    TestBed.inject(EventsService).subscribe('forbidden', () =>
      Promise.resolve().then(() => isGone && say.gone('Gone')),
    );
    // The error text is the current value of `isGone`, which marks the alerts of each round:
    // `true` in the first, `false` in the second.
    cloud = ({ path }) =>
      path === 'user/authenticate' ? [200, session] : [403, { err: `${isGone}` }];
    // Assigns the outer variable, which the subscriber and the stub read when they run. The wait
    // at the end of each round is therefore needed: without it, the first round could see the
    // value of the second.
    for (isGone of [true, false]) {
      // One plain call and one command, because commands build their explanation in `DataService`
      // itself.
      ds.postDeleteRoom({ room: 'a' }, ok, err);
      ds.postTriggerIr({ device: 'a' }, ok, err);
      // Results add up over the rounds: two after the first, four after the second. `err` is thus
      // called in both, with or without an explanation.
      await vi.waitFor(() => expect(results).toHaveLength(isGone ? 2 : 4));
    }
    await vi.waitFor(() => expect(alerts).toHaveBeenCalledTimes(2));
    // An alert containing `true` would be an explanation from the first round, in which the home
    // was gone.
    expect(alerts).not.toHaveBeenCalledWith(expect.anything(), expect.stringContaining('true'));
  });

  describe('a refused token', () => {
    const session = { token: 'new', user: { _id: 'U' } };
    const signIn = 'user/authenticate';
    const countSignIns = () => requests.filter(({ path }) => path === signIn).length;

    it('is renewed once for all requests, whatever their options, also for those refused late', async () => {
      cloud = async ({ path, token }) => {
        if (path === signIn) return [200, session];
        // Holds this refusal back until the new token is stored. The request still carried the old
        // one, so it gets a 401 after the renewal is over and must be repeated without another
        // sign-in.
        if (path === 'slow') await vi.waitFor(() => expect(local.getToken()).toBe('new'));
        return token === 'Bearer new' ? [200, path] : [401];
      };
      // These calls differ in verb, loader and quietness, but have to share a single renewal.
      ds.background.getData('a', ok, err);
      ds.postData('b', {}, ok, err);
      ds.withOptions({ quiet: true }).putData('c', {}, ok, err);
      ds.getData('slow', ok, err);
      await untilResults(4);
      // Sorted, because the order in which the repeated requests finish does not matter.
      expect(results.toSorted()).toEqual(['a', 'b', 'c', 'slow']);
      expect(countSignIns()).toBe(1);
    });

    it('is renewed without a loading overlay', async () => {
      const showLoading = vi.spyOn(TestBed.inject(LoaderService), 'showLoading');
      cloud = ({ path, token }) =>
        path === signIn ? [200, session] : [token === 'Bearer new' ? 200 : 401];
      // Asks for no overlay itself, so any overlay here would come from the sign-in.
      ds.background.getData('a', ok, err, false);
      await untilResults(1);
      expect([countSignIns(), showLoading.mock.calls]).toEqual([1, []]);
    });

    it('is not renewed again when the new one gets a 403', async () => {
      // The sign-in succeeds but the refusal stays, as for a user who lacks the permission.
      cloud = ({ path }) => (path === signIn ? [200, session] : [403]);
      ds.getData('a', ok, err);
      await untilResults(1);
      // Sent after the first request has failed, so a renewal for each request would add up to two
      // sign-ins.
      ds.getData('b', ok, err);
      await untilResults(2);
      expect(results).toEqual([{ failed: 403 }, { failed: 403 }]);
      expect(countSignIns()).toBe(1);
    });

    type Case = [
      what: string,
      signIn: Answer,
      retryAnswer: Answer,
      status: number,
      signedOut: boolean,
    ];
    // `signIn` is the response to the renewal, `retryAnswer` the one to the request repeated with
    // the new token, and `status` what both callers get. The user is signed out just for a 401, be
    // it for the credentials or for the new token; a 403, a 500 or a lost connection keeps the
    // session.
    const cases: Case[] = [
      ['a missing permission', [200, session], [403], 403, false],
      ['a lost connection', [200, session], 'no response', 0, false],
      ['a sign-in without response', 'no response', [200], 0, false],
      ['a server error', [500], [200], 500, false],
      ['an incomplete session', [200, { token: 'new' }], [200], 0, false],
      ['a second refusal', [200, session], [401], 401, true],
      ['refused credentials', [401], [200], 401, true],
    ];
    it.each(cases)('after %s', async (_what, signInAnswer, retryAnswer, status, signedOut) => {
      // The old token is always refused, so `retryAnswer` is reached just after a successful
      // sign-in.
      cloud = ({ path, token }) =>
        path === signIn ? signInAnswer : token === 'Bearer old' ? [401] : retryAnswer;
      ds.getData('a', ok, err);
      ds.getData('b', ok, err);
      await untilResults(2);
      expect(results).toEqual([{ failed: status }, { failed: status }]);
      // A removed token is falsy, so this compares whether a token is left with what the row
      // expects.
      expect(!local.getToken()).toBe(signedOut);
      // `false` comes from the `relogin` event. It is published once for the two failed requests,
      // so the user is not told twice.
      expect(published.filter((each) => each === false)).toHaveLength(signedOut ? 1 : 0);
      expect(countSignIns()).toBe(1);
    });

    // The sign-in stays without response while pings succeed, so the connection itself is fine and
    // reading again is worthwhile.
    it('is renewed soon after a sign-in without response: pages load again', async () => {
      isCloudReachable = true;
      cloud = ({ path }) => (path === signIn ? 'no response' : [401]);
      ds.getData('a', ok, err);
      await untilResults(1);
      ds.background.getData('b', ok, err, false);
      await untilResults(2);
      const reload = vi.fn();
      // Subscribed after both failures, so that `reload` counts the later announcement and not
      // events that led up to it.
      TestBed.inject(EventsService).subscribe('wubo_internet', reload);
      // The announcement comes with a delay, which may exceed the default limit of one second for
      // `waitFor`.
      await vi.waitFor(() => expect(reload).toHaveBeenCalledWith('online'), { timeout: 3000 });
      // Once for both.
      await delay(500);
      expect(reload).toHaveBeenCalledOnce();
    });

    it('does not sign a user in who has signed out meanwhile', async () => {
      cloud = async ({ path, token }) => {
        if (path !== signIn) return [token === 'Bearer old' ? 401 : 200];
        // Signs out while the sign-in is under way, just before its successful answer arrives.
        await local.logout();
        return [200, session];
      };
      ds.getData('a', ok, err);
      await untilResults(1);
      expect(results).toEqual([{ failed: 401 }]);
      // The token `new` from the late answer must not be stored, or the user would be signed in
      // again.
      expect(local.getToken()).toBe('');
    });

    // Each row has the verb, the late response and the expected failure. A refused GET keeps its
    // 401; the others end with status 0, even those that the cloud answered with 200.
    it.each([
      ['GET', [200, ['a home']], { failed: 0 }],
      ['GET', [401], { failed: 401 }],
      ['POST', [401], { failed: 0 }],
      ['POST', [200, 'done'], { failed: 0 }],
    ] as const)('%s %j is ignored for the next user', async (verb, [status, body], expected) => {
      cloud = async () => {
        // The user changes while the request is open: its response belongs to the former session
        // and must not reach `ok`, where the next user would see `a home`.
        await TestBed.inject(SessionService).end();
        await local.setToken('next');
        return [status, body];
      };
      if (verb === 'GET') ds.getData('a', ok, err);
      else ds.postData('a', {}, ok, err);
      await untilResults(1);
      expect(results).toEqual([expected]);
      // One request means that nothing was repeated with the token of the next user, and that no
      // sign-in was tried.
      expect(requests).toHaveLength(1);
      expect(alerts).not.toHaveBeenCalled();
    });
  });

  describe('a read through the cache', () => {
    const fresh = [{ _id: 'C', name: 'New' }];
    // The cache puts type and parent before the id: camera `C` of home `H` is stored as
    // `cams_H_C`.
    const cachedCameras = [{ _id: 'cams_H_C', name: 'Old' }];
    type Case = [status: string, cached: boolean, cloud: Answer, results: unknown[]];
    // Online, cached records come first and the cloud's follow. If the cloud then fails, the
    // failure is reported just when nothing was cached. Offline, the cloud is not asked, and an
    // empty cache gives an empty list instead of a failure.
    const cases: Case[] = [
      ['online', true, [200, fresh], [cachedCameras, [fresh, 'server']]],
      ['online', false, [200, fresh], [[fresh, 'server']]],
      ['online', true, 'no response', [cachedCameras]],
      ['online', false, 'no response', [{ failed: 0 }]],
      ['offline', true, [200, fresh], [cachedCameras]],
      ['offline', false, [200, fresh], [[]]],
    ];
    it.each(cases)('%s, cached: %s, cloud: %j', async (status, cached, answer, expected) => {
      localStorage.setItem('wubo_internet', status);
      if (cached) await ps.add('cams', 'H', { _id: 'C', name: 'Old' });
      cloud = async () => {
        // Holds the cloud back until the cached records have been delivered, so that the order of
        // the two results is certain.
        if (cached) await untilResults(1);
        return answer;
      };
      ds.getCameras('H', null, ok, err);
      await untilResults(expected.length);
      // The wait above ends as soon as the count is reached; this leaves time for a surplus
      // callback to show up.
      await new Promise((resolve) => setTimeout(resolve, 5));
      expect(results).toEqual(expected);
      if (expected.some((each) => Array.isArray(each) && each.includes('server'))) {
        expect(fresh).toEqual([{ _id: 'C', name: 'New' }]);
        // The cloud's record has replaced the cached one: the name is now `New`, below the
        // prefixed id.
        expect(await ps.getADoc('cams', 'H')).toMatchObject([{ ...fresh[0], _id: 'cams_H_C' }]);
      }
    });

    it('returns the response although it cannot be stored', async () => {
      vi.spyOn(console, 'error').mockReturnValueOnce(undefined);
      // Storing fails as it would with a full storage. The caller has a good response by then, so
      // this must not turn into a failure.
      vi.spyOn(ps, 'replaceAll').mockRejectedValue(new Error('Full'));
      cloud = () => [200, fresh];
      ds.getCameras('H', null, ok, err);
      await untilResults(1);
      expect(results).toEqual([[fresh, 'server']]);
    });

    it("caches a room's switches in their order, with their devices", async () => {
      const devicesInfo = { lamp: { device_id: 'lamp' } };
      // `S` stands before `A` on purpose: if the cache returned records sorted by id, the order
      // would change.
      const switches = [
        { _id: 'S', name: 'Lamp', __v: 0, runn_hr: [1, 0, 4] },
        { _id: 'A', name: 'Fan' },
      ];
      cloud = () => [200, { switchAppliances: switches, devicesInfo }];
      // Changes the received switch at once, as a page might. The cached record must still be
      // called `Lamp`, so it may not share the object given to the caller.
      const change = ({ switchAppliances: [lamp] }: RoomSwitches) =>
        results.push((lamp!.name = 'Busy'));
      ds.getSwitchesInRoom('R', change, err);
      // Storing goes on after `ok`, so going offline has to wait until the devices are in the
      // cache as well.
      await vi.waitFor(async () =>
        expect(await ps.getADoc('switches_deviceMeta', 'R')).toHaveLength(1),
      );
      localStorage.setItem('wubo_internet', 'offline');
      ds.getSwitchesInRoom('R', ok, err);
      await untilResults(2);
      // The cached records have prefixed ids and no longer contain `__v` and `runn_hr`.
      const switchAppliances = [
        { _id: 'switches_R_S', name: 'Lamp' },
        { _id: 'switches_R_A', name: 'Fan' },
      ];
      expect(results[1]).toEqual({ switchAppliances, devicesInfo, server: 's2' });
    });
  });

  describe('an invalid response', () => {
    const lamp = { _id: 'A' };
    const fan = { _id: 'B' };
    const withoutId = { name: 'Lamp' };
    // Channels are identified by `source1_channel_id` instead of `_id`.
    const channel = { source1_channel_id: '1' };
    const board = { _id: 'D', wd_id: 'd' };
    type Read = (onOk: typeof ok, onErr: typeof err) => void;
    // `valid` is a complete answer, and `partial` has one usable record beside an unusable one.
    // `type` and `id` tell where the cache would keep them; rows without a type skip the final
    // check of the cache.
    type Case = [
      what: string,
      request: Read,
      valid: object,
      partial: object,
      type?: string,
      id?: string,
    ];
    const cases: Case[] = [
      ['homes', (...callbacks) => ds.getUserHomes(...callbacks), [lamp, fan], [lamp, withoutId]],
      [
        'devices',
        (...callbacks) => ds.getSboards('H', ...callbacks, false, ''),
        { other_devices: [board] },
        { other_devices: [board, lamp] },
      ],
      [
        'cameras',
        (...callbacks) => ds.getCameras('H', null, ...callbacks),
        [lamp, fan],
        [lamp, withoutId],
        'cams',
        'H',
      ],
      [
        'switches',
        (...callbacks) => ds.getSwitchesInRoom('R', ...callbacks),
        { switchAppliances: [lamp], devicesInfo: {} },
        { switchAppliances: [lamp, null], devicesInfo: {} },
        'switches',
        'R',
      ],
      [
        'remotes',
        (...callbacks) => ds.getIrAppliances('H', ...callbacks),
        { appliances: [lamp], devices: {} },
        { appliances: [lamp, withoutId], devices: {} },
      ],
      [
        'a codeset',
        (...callbacks) => ds.getFullCodeSets('A', ...callbacks),
        [lamp],
        [lamp, withoutId],
        'codeset',
        'A',
      ],
      [
        'channels',
        (...callbacks) => ds.getChannelGroupData(...callbacks),
        { channelLangs: { languages: [] }, channels: [channel] },
        { channelLangs: { languages: [] }, channels: [channel, withoutId] },
        'channel',
      ],
    ];
    it.each(cases)('%s: drops records without an id, caches nothing', async (...row) => {
      isCloudReachable = true;
      const [, request, valid, partial, type = 'none', id = ''] = row;
      const read = async (answer: unknown) => {
        // The question for the latest codeset version gets an empty object, so that the tested
        // answer goes to the download itself.
        cloud = ({ path }) => [200, path.includes('latest') ? {} : structuredClone(answer)];
        const before = results.length;
        request(ok, err);
        await untilResults(before + 1);
        // As text, the result can be searched for traces of dropped records, however deep they
        // are.
        return JSON.stringify(results.at(-1));
      };
      // A list without a single valid record counts as invalid: `[null]` fails for homes, although
      // `[lamp, withoutId]` is accepted.
      for (const invalid of [null, 'text', 7, {}, [null], { channels: 'none' }])
        expect(await read(invalid)).toBe('{"failed":0}');
      const partialResult = await read(partial);
      expect(partialResult).not.toContain('failed');
      expect(partialResult).not.toMatch(/Lamp|null|none/);
      // The incomplete answer was delivered but not stored, so the next read cannot take it for
      // the full list.
      expect(await ps.getADoc(type, id)).toEqual([]);

      // The counterpart: a complete answer to the same call is stored, so the empty cache above
      // was due to the dropped record.
      expect(await read(valid)).not.toContain('failed');
      if (type !== 'none')
        await vi.waitFor(async () => expect(await ps.getADoc(type, id)).not.toEqual([]));
    });
  });

  it('encodes the values of a query, but not the commas of lists', async () => {
    cloud = () => [200, []];
    ds.getSearchHome('TV & Fans', ok, err);
    ds.getCableProviders('a/b', null, 'IN', 10, 0, ok, err);
    ds.getSwitchesDetails(['S1', 'S2'], undefined, ok, err);
    await untilResults(3);
    // The null argument is left out of the query, while the offset 0 is kept. Missing rooms become
    // an empty `rooms=`, and the comma in `S1,S2` stays as it is.
    expect(requests.map(({ path }) => path)).toEqual([
      'homes/search_home_for_join?searchstr=TV%20%26%20Fans',
      'epg/searchProviders?searchString=a%2Fb&country=IN&limit=10&offset=0',
      'userdevices/basic_switch_details?rooms=&switch_appliances=S1,S2',
    ]);
  });

  it('requests energy data without changing the body, and sends nothing without devices', async () => {
    const point = { _id: 9, avg_energy: 5 };
    cloud = () => [200, [point]];
    const body = { device_id: ['a', 'b'], timefrom: 0, timeto: 1, interval: 'today', hone_id: 'H' };
    ds.postGetEnergyData(body, ok, err);
    ds.postGetEnergyData({ ...body, device_id: [] }, ok, err);
    ds.postOfflineSync({ actions: [] }, ok, err);
    await untilResults(3);
    // The two calls with empty lists are answered without the cloud, so they come before the first
    // call, which waits for its response.
    expect(results).toEqual([[], {}, [point]]);
    expect(requests.map((request) => request.body)).toEqual([{ ...body, device_id: 'a,b' }]);
    // The list is joined to `a,b` in the request; the caller's own array has to stay an array.
    expect(body.device_id).toEqual(['a', 'b']);
  });

  it('returns energy data of the demo account without a request', async () => {
    // The token has three parts separated by dots, and the middle one carries the demo flag as
    // Base64 of JSON.
    await local.setToken(`x.${btoa('{"is_demo":1}')}.x`);
    const request = { timefrom: 0, timeto: 1, hone_id: 'H' };
    for (const interval of ['today', 'month']) {
      ds.postGetEnergyData(
        { ...request, interval },
        (points) => {
          results.push([points.length, points[0], points.at(-1)]);
          // `toSorted` copies, so the sample list keeps its order for later calls.
          const largest = points.toSorted((a, b) => b.avg_energy - a.avg_energy)[0];
          if (interval === 'month') expect(largest).toEqual({ _id: 24, avg_energy: 147552441 });
        },
        err,
      );
    }
    // Compared without waiting, because samples are passed to `ok` before the call returns. The
    // points run backwards: 19 of them from `_id` 18 to 0, and 31 from 31 to 1.
    expect(results).toEqual([
      [19, { _id: 18, avg_energy: 1758584 }, { _id: 0, avg_energy: 513669 }],
      [31, { _id: 31, avg_energy: 12684037 }, { _id: 1, avg_energy: 56156422 }],
    ]);
  });

  it('downloads a codeset again only for a newer version', async () => {
    let version = 1;
    cloud = ({ path }) =>
      path.startsWith('codesets/latest')
        ? [200, { current_version: version }]
        : [200, [{ _id: 'C', version }]];
    // Waits for the callback and for the current version in the cache, since a newer codeset is
    // stored after the old one was delivered.
    const read = async () => {
      const before = results.length;
      ds.getRemoteFromDb(
        'C',
        (sets, refreshed) => results.push([sets?.[0]?.version, refreshed]),
        err,
      );
      await vi.waitFor(async () => {
        expect(results.length).toBeGreaterThan(before);
        expect(await ps.getPlainData('codeset_C')).toMatchObject({ version });
      });
    };
    await read();
    await read();
    version = 2;
    // Returns the stored codeset first, then the newer one.
    await read();
    localStorage.setItem('wubo_internet', 'offline');
    await read();
    // This codeset was not stored before, and offline it cannot be downloaded, which gives a 404.
    ds.getRemoteFromDb('D', ok, err);
    await untilResults(6);
    // The first read downloads version 1, the second returns the stored one, and the third returns
    // 1 and then 2, marked as refreshed. The fourth is offline and returns 2, the last one fails:
    // six results.
    expect(results).toEqual([
      [1, undefined],
      [1, undefined],
      [1, undefined],
      [2, true],
      [2, undefined],
      { failed: 404 },
    ]);
    // One download, two questions for the version, and a second download after the version rose to
    // 2. The offline reads add nothing.
    expect(requests.map(({ path }) => path.split('?')[0])).toEqual([
      'codesets',
      'codesets/latest_version',
      'codesets/latest_version',
      'codesets',
    ]);
  });

  it('uses the stored codeset when the newer one cannot be downloaded', async () => {
    cloud = ({ path }) =>
      path.startsWith('codesets/latest') ? [200, { current_version: 2 }] : [500, {}];
    const stored = { _id: 'C', version: 1 };
    await ps.downloadRemote(stored);
    ds.getRemoteFromDb('C', (sets, refreshed) => ok([sets?.[0]?.version, refreshed]), err);
    // The second request is the failed download. It must not reach `err`, because the caller
    // already has version 1.
    await vi.waitFor(() => expect(requests).toHaveLength(2));
    expect(results).toEqual([[1, undefined]]);
  });

  it('tests whether a device responds, then unsubscribes', async () => {
    // Needed before the tests start, so that their time limits run on the fake clock.
    vi.useFakeTimers();
    cloud = () => 'no response';
    vi.spyOn(console, 'info').mockReturnValue(undefined);
    const events = TestBed.inject(EventsService);
    const lampFlags = { on_available: false };
    const fanFlags = { on_available: true };
    const lampTest = ds.testConnection('10.0.0.7', 'lamp', 'K', lampFlags);
    const fanTest = ds.testConnection('10.0.0.8', 'fan', 'K', fanFlags);
    // Attached before the clock moves; otherwise the rejection would for a moment have no handler
    // and be reported.
    const fanRejection = expect(fanTest).rejects.toThrow('fan');
    // Reaches the listeners of both devices, but the fan's has to ignore it because the id
    // differs.
    events.publish('_mqt', { device_id: 'lamp', data: {} });
    expect(await lampTest).toBe(1);
    // Matches the time limit of `testConnection`, so the fan's test ends here without real
    // waiting.
    await vi.advanceTimersByTimeAsync(40_000);
    await fanRejection;
    vi.useRealTimers();
    expect([lampFlags, fanFlags]).toMatchObject([{ on_available: true }, { on_available: false }]);
    // Shows that both listeners are gone: the lamp's after its report, the fan's after the time
    // limit.
    expect(events.publish('_mqt', { device_id: 'fan', data: {} })).toBeNull();
  });

  it('vibrates when a command is sent', async () => {
    const phone = TestBed.inject(TestSimulatorLink);
    phone.state = { platform: 'android' };
    cloud = () => [200];
    ds.postTriggerCurtain({ type: 'curtain', UDid: 'U', act_type: 'cart_up' }, ok, err);
    await untilResults(1);
    // One command gives exactly one vibration of 30 ms.
    expect(phone.reports).toEqual([['vibration', { durationMs: 30 }]]);
  });
});
