/*
 * Checks how writes about the same thing queue up, replace each other, expire and end at sign-out.
 * Most go through `DataService` to a fake `fetch` that leaves each request open until `respond`
 * answers it; a few enter `WriteQueue` directly to control the `Write` or its urgency. Timers are
 * faked too, so `passTime` drives the limits of several seconds without real waiting. `received`,
 * `results` and `toasts` show what the cloud, the callers and the user got to know.
 */
import { TestBed } from '@angular/core/testing';
import { passTime } from '../../../test-providers';
import { AppLifecycle } from '../../platform/app-lifecycle/app-lifecycle';
import { Say } from '../dialogs/say.service';
import { EventsService } from '../events.service';
import { HttpErrorObject } from '../model/http-error';
import { LocalService } from '../storage/local.service';
import { CallOptions, post } from './calls';
import { DataService } from './data.service';
import { SessionService } from './session.service';
import { tapNow, Write } from './write';
import { WriteQueue } from './write-queue';

/**
 * The lifetime sets commands apart from edits: of waiting commands the newest one stays, while
 * edits all keep their turn. The two constants are about different things, so neither kind holds
 * up the other.
 */
const command: CallOptions = { about: ['lamp'], lifetimeMs: 9000 };
const edit: CallOptions = { about: ['room'] };

describe('writes', () => {
  let ds: DataService;
  /** What the cloud received; `respond` answers each value. */
  let received: string[];
  let respond: Record<string, (status?: number) => Promise<void>>;
  /** Which callbacks were called, in order. */
  let results: string[];
  // Holds the handler last registered with the fake lifecycle; calling it simulates the phone
  // waking up.
  let resume: () => void;
  let toasts: string[];

  beforeEach(async () => {
    localStorage.clear();
    received = [];
    results = [];
    respond = {};
    toasts = [];
    // Fakes the timers as well as the date, because the limits under test run for up to 20 s.
    vi.useFakeTimers({ now: 1_750_000_000_000 });
    vi.stubGlobal('fetch', (url: string, { body, signal }: RequestInit) => {
      if (url.endsWith('/ping')) return Promise.resolve(new Response('{}'));
      if (url.includes('authenticate'))
        return Promise.resolve(new Response(JSON.stringify({ token: 'new', user: { _id: 'U' } })));
      const value = JSON.parse(body as string) as string;
      received.push(value);
      const { promise, resolve, reject } = Promise.withResolvers<Response>();
      signal?.addEventListener('abort', () => reject(new Error('Aborted')));
      respond[value] = async (status = 200) => {
        resolve(new Response('{}', { status }));
        // Gives the callbacks time to run and a waiting write time to be sent before the test goes
        // on.
        await passTime(10);
      };
      return promise;
    });
    const lifecycle = {
      onResume: (handler: () => void) => {
        resume = handler;
        return () => undefined;
      },
    };
    // Must come before the first `inject`, since `TestBed` can't be configured once it has created
    // its injector.
    TestBed.configureTestingModule({ providers: [{ provide: AppLifecycle, useValue: lifecycle }] });
    localStorage.setItem('wubo_internet', 'online');
    const local = TestBed.inject(LocalService);
    local.setUserLoginObject({ email: 'asha', password: 'lamp' });
    await local.setToken('old');
    // Records the message key instead of showing a toast, so tests can compare what the user was
    // told.
    vi.spyOn(TestBed.inject(Say), 'toast').mockImplementation((key) => void toasts.push(key));
    ds = TestBed.inject(DataService);
  });
  afterEach(() => {
    vi.useRealTimers();
    vi.unstubAllGlobals();
  });

  const send = (value: string, options: CallOptions) =>
    ds.send(
      post(
        'thing',
        value,
        () => results.push(value),
        (failure?: HttpErrorObject) =>
          results.push(`${value} ${failure?.aborted ? 'aborted' : failure?.status}`),
        { loader: false, ...options },
      ),
    );

  // "on" is under way, so "off" waits; "dim" then replaces "off", which never reaches the cloud.
  // Of the edits, "Study" waits for "Den" and isn't dropped. The second that passes is below the 3
  // s after which a silent command is given up.
  it('about the same thing wait for each other; of commands only the newest one waits', async () => {
    for (const value of ['on', 'off', 'dim']) {
      send(value, command);
      await passTime(10);
    }
    for (const value of ['Den', 'Study']) send(value, edit);
    await passTime(1000);
    expect(received).toEqual(['on', 'Den']);
    expect(results).toEqual(['off aborted']);
    await respond.on!();
    await respond.Den!();
    expect(received).toEqual(['on', 'Den', 'dim', 'Study']);
  });

  // "open" has another subject, while "play" and "Asha" have none. Since there is nothing to wait
  // for, all four go out without any time passing.
  it('about other things, or about none, do not wait', async () => {
    send('on', command);
    send('play', { lifetimeMs: 9000 });
    send('open', { ...command, about: ['curtain'] });
    send('Asha', {});
    await passTime(0);
    expect(received).toEqual(['on', 'play', 'open', 'Asha']);
  });

  it('are aborted when they are silent while a newer one waits', async () => {
    send('on', command);
    send('Den', edit);
    await passTime(5000);
    // After 5 s "on" has exceeded the 3 s allowed to a command with a newer one waiting, so "off"
    // needs no further wait.
    send('off', command);
    send('Study', edit);
    await passTime(10);
    // The command was sent more than 3 s ago, the edit less than 8 s.
    expect(received).toEqual(['on', 'Den', 'off']);
    expect(results).toEqual(['on aborted']);
    // Now 8,010 ms have passed since "Den" was sent, more than the 8 s an edit gets. It fails with
    // status 0 and "Study" takes its turn.
    await passTime(3000);
    expect(received).toEqual(['on', 'Den', 'off', 'Study']);
    expect(results).toEqual(['on aborted', 'Den 0']);
    // Only the edit is lost without being replaced.
    expect(toasts).toEqual(['CloudRequests.lostAnswer']);
    // The cloud may execute the edits in another order: then the screens show so.
    const refresh = vi.fn();
    TestBed.inject(EventsService).subscribe('data-stale', refresh);
    // "Den" may still take effect after "Study", so within this time the screens must be told that
    // their data is stale.
    await passTime(20_000);
    expect(refresh).toHaveBeenCalled();
  });

  // The first write enters the queue directly and its `send` never resolves, so nothing of it
  // appears in `received`. "on" waits 3 s for it, gives it up as unanswered and is sent knowing
  // that it may overtake it; 3,100 ms is just past that limit.
  it('know that an earlier one without an answer may take effect after them', async () => {
    const queue = TestBed.inject(WriteQueue);
    void queue.run(['lamp'], new Write(9000), () => new Promise(() => undefined));
    const write = new Write(9000);
    send('on', { ...command, write });
    await passTime(3100);
    expect([received, write.isOvertaking]).toEqual([['on'], true]);
  });

  // "dim" replaces "off" while that still waits, so "off" can't take effect later. "on" was
  // answered, which leaves nothing for "dim" to overtake.
  it('do not count one that was never sent as unanswered', async () => {
    for (const value of ['on', 'off']) {
      send(value, command);
      await passTime(10);
    }
    const write = new Write(9000);
    send('dim', { ...command, write });
    await respond.on!();
    expect([received, write.isOvertaking]).toEqual([['on', 'dim'], false]);
  });

  // An urgent write waits for nothing: "stop" runs first, and the aborts are reported after it.
  // The newest entry for the lamp is "close", yet "open", which is already under way, has to end
  // as well.
  it('replace all that is under way when they are urgent', async () => {
    send('open', command);
    await passTime(10);
    send('close', command);
    await passTime(10);
    const stop = async () => results.push('stop');
    await TestBed.inject(WriteQueue).run(['lamp'], new Write(9000), stop, true);
    await passTime(10);
    expect(received).toEqual(['open']);
    expect(results).toEqual(['stop', 'open aborted', 'close aborted']);
  });

  it('are sent in the order of their taps', async () => {
    const write = new Write(9000, tapNow());
    // Taps are compared by their time, and equal times don't count as later. This millisecond
    // makes the tap of "off" the later one.
    await passTime(1);
    send('off', command);
    await passTime(10);
    await respond.off!();
    // "off" has already ended, but the queue remembers the newest write about a thing after its
    // end. "on" with its older tap is therefore aborted unsent.
    send('on', { ...command, write });
    await passTime(10);
    expect([received, results]).toEqual([['off'], ['off', 'on aborted']]);
  });

  it('end with their lifetime, also when the phone has slept, and say so', async () => {
    send('on', command);
    await passTime(10);
    // Moves the clock by an hour without firing timers, as when the phone sleeps. `resume` must
    // then expire the write, whose 9 s are long over; the 401 that follows must not send it again.
    vi.setSystemTime(Date.now() + 3_600_000);
    resume();
    await passTime(10);
    await respond.on!(401);
    expect([received, results]).toEqual([['on'], ['on 0']]);
    expect(toasts).toEqual(['CloudRequests.lostAnswer']);
  });

  // A 401 normally leads to a new sign-in and a second attempt. With "off" waiting, repeating "on"
  // would be outdated, so "on" appears just once in `received`.
  it('are not sent again after a new sign-in when a newer one waits', async () => {
    send('on', command);
    await passTime(10);
    send('off', command);
    await respond.on!(401);
    await passTime(1000);
    expect(received).toEqual(['on', 'off']);
  });

  // "Den" is under way and "Study" still waits when the session ends. Both are aborted without a
  // toast, and "Study" isn't sent in the next user's session, even after 10 s.
  it('end without a word when the user signs out', async () => {
    for (const value of ['Den', 'Study']) send(value, edit);
    await passTime(10);
    await TestBed.inject(SessionService).end();
    await TestBed.inject(SessionService).start({ token: 'next', user: { _id: 'V' } });
    await passTime(10_000);
    expect([received, toasts]).toEqual([['Den'], []]);
    expect(results).toEqual(['Den aborted', 'Study aborted']);
  });
});
