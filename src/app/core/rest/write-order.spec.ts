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
  /** What the cloud received, and how each of it is answered. */
  let received: string[];
  let respond: Record<string, (status?: number) => Promise<void>>;
  /** What callers were told, in order. */
  let told: string[];

  beforeEach(async () => {
    localStorage.clear();
    [received, told, respond] = [[], [], {}];
    vi.useFakeTimers({ toFake: ['Date'] });
    vi.stubGlobal('fetch', (url: string, { body, signal }: RequestInit) => {
      if (url.endsWith('/ping')) return Promise.resolve(new Response('{}'));
      if (url.includes('authenticate'))
        return Promise.resolve(new Response(JSON.stringify({ token: 'new', user: { _id: 'U' } })));
      const sent = JSON.parse(body as string) as string | { value: string };
      const value = typeof sent === 'string' ? sent : sent.value;
      received.push(value);
      const { promise, resolve, reject } = Promise.withResolvers<Response>();
      signal?.addEventListener('abort', () => reject(new Error('Aborted')));
      respond[value] = async (status = 200) => {
        resolve(new Response('{}', { status }));
        await settled();
      };
      return promise;
    });
    localStorage.setItem('wubo_internet', 'online');
    const local = TestBed.inject(LocalService);
    local.setUserLoginObject({ email: 'asha', password: 'lamp' });
    await local.setToken('old');
    ds = TestBed.inject(DataService);
  });
  afterEach(() => {
    vi.useRealTimers();
    vi.unstubAllGlobals();
  });

  const settled = () => new Promise((done) => setTimeout(done, 5));
  const write = (value: string, about: string[] | undefined, options: CallOptions = {}) =>
    ds.send(
      post(
        'lamp',
        value,
        () => told.push(value),
        (failure?: HttpErrorObject) =>
          told.push(`${value} ${failure?.aborted ? 'aborted' : failure?.status}`),
        { overlay: false, quiet: true, ...(about && { about }), ...options },
      ),
    );

  it('restore the last state, once, when the cloud accepts an older one last', async () => {
    write('on', ['lamp']);
    write('off', ['lamp']);
    await settled();
    expect(told).toEqual(['on aborted']);
    await respond.off!();
    await respond.on!();
    expect(received).toEqual(['on', 'off', 'off']);
    expect(told).toEqual(['on aborted', 'off']);
  });

  const unrepeated: [string, CallOptions, forOn: number][] = [
    ['the cloud refused the older one', {}, 500],
    ['something newer is known', { mayRepeat: () => false }, 200],
  ];
  it.each(unrepeated)('are not repeated when %s', async (_, options, forOn) => {
    write('on', ['lamp']);
    write('off', ['lamp'], options);
    await respond.off!();
    await respond.on!(forOn);
    expect(received).toEqual(['on', 'off']);
  });

  it.each(['its time limit', 'it was cancelled'])(
    'to a device: the cloud is heard when it accepts one after %s',
    async (reason) => {
      const cancellation = new AbortController();
      const acceptedLate = vi.fn();
      const limits = reason.includes('limit') ? { timeoutMs: 10 } : { signal: cancellation.signal };
      write('on', ['lamp'], { lifetimeMs: 9000, acceptedLate, ...limits });
      if ('signal' in limits) cancellation.abort();
      await vi.waitFor(() => expect(told).toHaveLength(1));
      write('off', ['lamp'], { lifetimeMs: 9000 });
      await respond.off!();
      expect(acceptedLate).not.toHaveBeenCalled();
      await respond.on!();
      expect(acceptedLate).toHaveBeenCalledOnce();
      expect(received).toEqual(['on', 'off', 'off']);
      expect(told).toEqual([expect.stringMatching(/^on (0|aborted)$/), 'off']);
    },
  );

  it('to a light replace each other, and the user reads nothing of the older one', async () => {
    const say = TestBed.inject(Say);
    const said = [vi.spyOn(say, 'toast'), vi.spyOn(say, 'alert')];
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
    for (const spy of said) expect(spy).not.toHaveBeenCalled();
  });

  it('count in the order of their taps, not of their sending', async () => {
    const tap = tapNow();
    write('8 PM', ['schedule']);
    write('7 PM', ['schedule'], { tap });
    await settled();
    expect([received, told]).toEqual([['8 PM'], ['7 PM aborted']]);
  });

  it.each([
    ['other things', ['name'], ['room'], []],
    ['nothing in particular', undefined, undefined, []],
    ['no field at all', [], [], []],
    ['a part of the same', ['name', 'room'], ['name'], []],
    ['all of it and more', ['name'], ['name', 'room'], ['old aborted']],
  ])('about %s', async (_, first, second, expected) => {
    write('old', first);
    write('new', second);
    await settled();
    expect([received, told]).toEqual([['old', 'new'], expected]);
  });

  it('are not sent again behind a new sign-in when their lifetime is over', async () => {
    write('on', undefined, { lifetimeMs: 9000 });
    vi.advanceTimersByTime(10_000);
    await respond.on!(401);
    await vi.waitFor(() => expect(told).toEqual(['on 0']));
    expect(received).toEqual(['on']);
  });

  it.each([200, 500])('mean nothing to the next user (%i)', async (status) => {
    write('password', undefined);
    await TestBed.inject(SessionService).end();
    await TestBed.inject(SessionService).start({ token: 'next', user: { _id: 'V' } });
    await respond.password!(status);
    expect(told).toEqual(['password aborted']);
  });
});
