/*
 * Checks the order of writes about the same thing by sending them through `DataService` to a fake
 * `fetch`. Each request stays open until the test answers it through `respond`, so a test can let
 * an older write be accepted after a newer one. `received` shows what reached the cloud and
 * `results` what the callers were told; the two differ when a write is repeated or superseded.
 * Only the date is faked, so short real waits let the callbacks run.
 */
import { TestBed } from '@angular/core/testing';
import { Say } from '../dialogs/say.service';
import { HttpErrorObject } from '../model/http-error';
import { LocalService } from '../storage/local.service';
import { CallOptions, post } from './calls';
import { DataService } from './data.service';
import { SessionService } from './session.service';
import { tapNow } from './write-order';

describe('writes', () => {
  let ds: DataService;
  /** What the cloud received; `respond` answers each value. */
  let received: string[];
  // Keyed by the value sent. Sending the same value again replaces its entry, which then answers
  // the newer request.
  let respond: Record<string, (status?: number) => Promise<void>>;
  /** Which callbacks were called, in order. */
  let results: string[];

  beforeEach(async () => {
    localStorage.clear();
    received = [];
    results = [];
    respond = {};
    // `setTimeout` stays real, because `waitForCallbacks` and `vi.waitFor` depend on it.
    vi.useFakeTimers({ toFake: ['Date'] });
    vi.stubGlobal('fetch', (url: string, { body, signal }: RequestInit) => {
      // Pings and sign-ins are answered at once and not recorded, so `received` holds nothing but
      // the writes under test.
      if (url.endsWith('/ping')) return Promise.resolve(new Response('{}'));
      if (url.includes('authenticate'))
        return Promise.resolve(new Response(JSON.stringify({ token: 'new', user: { _id: 'U' } })));
      // `write` sends a bare string, while a light action is an object that carries its value in a
      // field.
      const parsedBody = JSON.parse(body as string) as string | { value: string };
      const value = typeof parsedBody === 'string' ? parsedBody : parsedBody.value;
      received.push(value);
      const { promise, resolve, reject } = Promise.withResolvers<Response>();
      // Rejects as a real `fetch` does when aborted; if the response has already resolved the
      // promise, this has no effect.
      signal?.addEventListener('abort', () => reject(new Error('Aborted')));
      respond[value] = async (status = 200) => {
        resolve(new Response('{}', { status }));
        await waitForCallbacks();
      };
      return promise;
    });
    localStorage.setItem('wubo_internet', 'online');
    const local = TestBed.inject(LocalService);
    local.setUserLoginObject({ email: 'asha', password: 'lamp' });
    await local.setToken('old');
    ds = TestBed.inject(DataService);
  });
  // Without this the fake date and `fetch` would leak into later tests.
  afterEach(() => {
    vi.useRealTimers();
    vi.unstubAllGlobals();
  });

  const waitForCallbacks = () => new Promise((resolve) => setTimeout(resolve, 5));
  // Records a success as "on" and a failure as "on aborted" or with its status, such as "on 500".
  // `options` come last so that a test can override the defaults, and an undefined `about` is left
  // out altogether.
  const write = (value: string, about: string[] | undefined, options: CallOptions = {}) =>
    ds.send(
      post(
        'lamp',
        value,
        () => results.push(value),
        (failure?: HttpErrorObject) =>
          results.push(`${value} ${failure?.aborted ? 'aborted' : failure?.status}`),
        { loader: false, quiet: true, ...(about && { about }), ...options },
      ),
    );

  // "off" supersedes "on" at once, yet the request of "on" stays open. When the cloud accepts "on"
  // after "off", the lamp could end up on, so "off" goes out a second time. Its caller hears of
  // success just once.
  it('are repeated once when the cloud accepts an older one last', async () => {
    write('on', ['lamp']);
    write('off', ['lamp']);
    await waitForCallbacks();
    expect(results).toEqual(['on aborted']);
    await respond.off!();
    await respond.on!();
    expect(received).toEqual(['on', 'off', 'off']);
    expect(results).toEqual(['on aborted', 'off']);
  });

  // A status of 500 means that "on" changed nothing, so "off" still stands. In the second row "on"
  // is accepted, but `mayRepeat` forbids the repeat.
  const unrepeated: [string, CallOptions, statusOfOn: number][] = [
    ['the cloud refused the older one', {}, 500],
    ['a newer state is known', { mayRepeat: () => false }, 200],
  ];
  it.each(unrepeated)('are not repeated when %s', async (_, options, statusOfOn) => {
    write('on', ['lamp']);
    write('off', ['lamp'], options);
    await respond.off!();
    await respond.on!(statusOfOn);
    expect(received).toEqual(['on', 'off']);
  });

  // A write may have ended for its caller while the cloud can still carry it out. The late
  // acceptance must be reported once, and the newer "off" must still be repeated.
  it.each(['their time limit', 'they were cancelled'])(
    'to a device call `acceptedLate` when the cloud accepts them after %s',
    async (reason) => {
      const cancellation = new AbortController();
      const acceptedLate = vi.fn();
      // The first reason contains "limit" and sets a time limit of 10 ms; the second passes a
      // signal that the test aborts.
      const limits = reason.includes('limit') ? { timeoutMs: 10 } : { signal: cancellation.signal };
      write('on', ['lamp'], { lifetimeMs: 9000, acceptedLate, ...limits });
      if ('signal' in limits) cancellation.abort();
      // The failure must be in before "off" is written, or it could come from being superseded
      // instead of from the limit or the cancellation.
      await vi.waitFor(() => expect(results).toHaveLength(1));
      write('off', ['lamp'], { lifetimeMs: 9000 });
      await respond.off!();
      expect(acceptedLate).not.toHaveBeenCalled();
      await respond.on!();
      expect(acceptedLate).toHaveBeenCalledOnce();
      expect(received).toEqual(['on', 'off', 'off']);
      expect(results).toEqual([expect.stringMatching(/^on (0|aborted)$/), 'off']);
    },
  );

  // Both changes are about "light lamp look", so blue supersedes red. The caller of red gets an
  // aborted failure, but the user sees neither a toast nor an alert.
  it('to a light supersede each other without a message', async () => {
    const say = TestBed.inject(Say);
    const messages = [vi.spyOn(say, 'toast'), vi.spyOn(say, 'alert')];
    const change = (value: string) => {
      const light = { type: 'MQTT_TOPIC_COLOR_RGB', ud_id: 'lamp', value };
      return new Promise((ok, err) => ds.postChangeLightsColor(light, ok, err));
    };
    const red = change('red');
    const blue = change('blue');
    await expect(red).rejects.toMatchObject({ status: 0, aborted: true });
    await respond.blue!();
    await blue;
    expect(received).toEqual(['red', 'blue']);
    for (const spy of messages) expect(spy).not.toHaveBeenCalled();
  });

  // The tap is taken before "8 PM" is written, so "7 PM" has the lower sequence number although it
  // is sent second. It is aborted without reaching the cloud.
  it('are ordered by their taps, not by when they were sent', async () => {
    const tap = tapNow();
    write('8 PM', ['schedule']);
    write('7 PM', ['schedule'], { tap });
    await waitForCallbacks();
    expect([received, results]).toEqual([['8 PM'], ['7 PM aborted']]);
  });

  // The columns are the name, what the older and the newer write are about, and the expected
  // results. An older write is aborted only if the newer one covers all of it: after "name" and
  // "room", a write about "name" leaves "room" to the older one.
  it.each([
    ['other things', ['name'], ['room'], []],
    ['nothing in particular', undefined, undefined, []],
    ['no field at all', [], [], []],
    ['a part of the same', ['name', 'room'], ['name'], []],
    ['all of it and more', ['name'], ['name', 'room'], ['old aborted']],
  ])('about %s', async (_, first, second, expected) => {
    write('old', first);
    write('new', second);
    await waitForCallbacks();
    expect([received, results]).toEqual([['old', 'new'], expected]);
  });

  // The date moves 10 s, past the lifetime of 9 s. The 401 would otherwise lead to a new sign-in
  // and a second request; instead the write fails with status 0.
  it('are not sent again after a new sign-in when their lifetime is over', async () => {
    write('on', undefined, { lifetimeMs: 9000 });
    vi.advanceTimersByTime(10_000);
    await respond.on!(401);
    await vi.waitFor(() => expect(results).toEqual(['on 0']));
    expect(received).toEqual(['on']);
  });

  // Even a success is reported as aborted, so the result of one user's write doesn't reach the
  // next user's session.
  it.each([200, 500])('are aborted when another user has signed in (%i)', async (status) => {
    write('password', undefined);
    await TestBed.inject(SessionService).end();
    await TestBed.inject(SessionService).start({ token: 'next', user: { _id: 'V' } });
    await respond.password!(status);
    expect(results).toEqual(['password aborted']);
  });
});
