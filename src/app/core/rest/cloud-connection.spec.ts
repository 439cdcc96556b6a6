/*
 * Checks how `CloudConnection` notices an outage, repeats its pings and decides whether to
 * announce it. A stubbed `fetch` logs the time of each ping and fails while `isCloudReachable` is
 * false; fake timers let minutes pass at once. Each test calls `start`, makes the cloud
 * unreachable and moves the clock before it looks at the result.
 */
import { TestBed } from '@angular/core/testing';
import { TestSimulatorLink } from '../../../test-providers';
import { EventsService } from '../events.service';
import { CloudConnection } from './cloud-connection';

describe('CloudConnection', () => {
  let connection: CloudConnection;
  let events: EventsService;
  let isCloudReachable: boolean;
  /** When the cloud was pinged, in seconds since the start. */
  let pingSeconds: number[];
  let statuses: string[];
  const advanceSeconds = (seconds: number) => vi.advanceTimersByTimeAsync(seconds * 1000);

  beforeEach(() => {
    vi.useFakeTimers({ now: 0 });
    localStorage.clear();
    isCloudReachable = true;
    pingSeconds = [];
    statuses = [];
    vi.stubGlobal('fetch', async () => {
      pingSeconds.push(Math.round(Date.now() / 1000));
      if (!isCloudReachable) throw new TypeError('Failed to fetch');
      return new Response('{}');
    });
    events = TestBed.inject(EventsService);
    connection = TestBed.inject(CloudConnection);
    events.subscribe('wubo_internet', (status) => statuses.push(status));
  });
  afterEach(async () => {
    isCloudReachable = true;
    // A successful ping clears the pending repeat before the real timers return.
    await connection.ping();
    vi.unstubAllGlobals();
    vi.useRealTimers();
  });

  const start = async () => {
    connection.start();
    // Lets the first ping end, so that the logs then hold only what the test causes.
    await advanceSeconds(0);
    pingSeconds = [];
    statuses = [];
  };
  const loseCloud = async () => {
    isCloudReachable = false;
    const cause = connection.diagnoseTimeout();
    // While online, the check pings twice, 1 s apart, so `cause` cannot settle until the clock
    // moves.
    await advanceSeconds(1);
    return cause;
  };

  it('pings twice before the cloud counts as unreachable, then at growing intervals', async () => {
    await start();
    isCloudReachable = false;
    const causes = Promise.all([connection.diagnoseTimeout(), connection.diagnoseTimeout()]);
    expect(connection.online()).toBe(true);
    await advanceSeconds(1);
    expect(await causes).toEqual(['announced', 'announced']);
    expect(connection.online()).toBe(false);
    await advanceSeconds(120);
    const intervals = pingSeconds.map(
      (pingedAt, index) => pingedAt - (pingSeconds[index - 1] ?? 0),
    );
    // Both callers share one check, with pings at 0 s and 1 s; the first repeat follows after
    // `backoffMs(0)`, at 2 s.
    expect(intervals.slice(0, 3)).toEqual([0, 1, 1]);
    expect(intervals.at(-1)).toBeGreaterThan(20);
    isCloudReachable = true;
    // `backoffMs` is capped at 30 s, so a repeat falls into this span.
    await advanceSeconds(30);
    expect(connection.online()).toBe(true);
    const { length } = pingSeconds;
    await advanceSeconds(300);
    expect(pingSeconds).toHaveLength(length);
    expect(statuses).toEqual(['offline', 'online']);
  });

  const emit = (event: string, value: unknown) => () =>
    TestBed.inject(TestSimulatorLink).emit(event, value);
  const triggers: [string, () => unknown][] = [
    ['the application resumes', emit('resume', true)],
    ['the phone changes its network', emit('network', true)],
    ['the broker connects', () => events.publish('broker-connected')],
    ['the user taps', () => document.body.click()],
  ];
  it.each(triggers)('pings at once when %s', async (_name, trigger) => {
    await start();
    await loseCloud();
    await advanceSeconds(120);
    isCloudReachable = true;
    trigger();
    // The last ping is more than 1 s old, so `pingSoon` computes a negative delay and pings
    // without waiting.
    await advanceSeconds(0);
    expect(connection.online()).toBe(true);
  });

  it('shows the offline screen once for each outage', async () => {
    isCloudReachable = false;
    await start();
    // The start was already offline, so no change from online is there to announce.
    expect(await loseCloud()).toBe('away');
    isCloudReachable = true;
    await advanceSeconds(5);

    const resume = connection.suspendOfflineScreen();
    expect(await loseCloud()).toBe('away');
    resume();
    isCloudReachable = true;
    await advanceSeconds(5);

    expect(await loseCloud()).toBe('announced');
    events.publish('wubo_internet', 'go_offline');
    expect(await loseCloud()).toBe('away');
    isCloudReachable = true;
    await advanceSeconds(5);
    // Reconnected less than 10 s ago: this counts as the outage that the user has accepted.
    expect(await loseCloud()).toBe('away');
    isCloudReachable = true;
    await advanceSeconds(30);
    expect(await loseCloud()).toBe('announced');
  });
});
