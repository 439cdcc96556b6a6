import { TestBed } from '@angular/core/testing';
import { TestSimulatorLink } from '../../../test-providers';
import { EventsService } from '../events.service';
import { CloudConnection } from './cloud-connection';

describe('CloudConnection', () => {
  let connection: CloudConnection;
  let events: EventsService;
  let isThere: boolean;
  /** When the cloud was looked for, in seconds since the start. */
  let looks: number[];
  let announced: string[];
  const pass = (seconds: number) => vi.advanceTimersByTimeAsync(seconds * 1000);

  beforeEach(() => {
    vi.useFakeTimers({ now: 0 });
    localStorage.clear();
    [isThere, looks, announced] = [true, [], []];
    vi.stubGlobal('fetch', async () => {
      looks.push(Math.round(Date.now() / 1000));
      if (!isThere) throw new TypeError('Failed to fetch');
      return new Response('{}');
    });
    events = TestBed.inject(EventsService);
    connection = TestBed.inject(CloudConnection);
    events.subscribe('wubo_internet', (status) => announced.push(status));
  });
  afterEach(async () => {
    isThere = true;
    await connection.ping();
    vi.unstubAllGlobals();
    vi.useRealTimers();
  });

  const start = async () => {
    connection.start();
    await pass(0);
    [looks, announced] = [[], []];
  };
  const lose = async () => {
    isThere = false;
    const cause = connection.diagnoseTimeout();
    await pass(1);
    return cause;
  };

  it('looks twice before the cloud counts as away, and less and less often afterwards', async () => {
    await start();
    isThere = false;
    const causes = Promise.all([connection.diagnoseTimeout(), connection.diagnoseTimeout()]);
    expect(connection.online()).toBe(true);
    await pass(1);
    expect(await causes).toEqual(['announced', 'announced']);
    expect(connection.online()).toBe(false);
    await pass(120);
    const pauses = looks.map((look, at) => look - (looks[at - 1] ?? 0));
    expect(pauses.slice(0, 3)).toEqual([0, 1, 1]);
    expect(pauses.at(-1)).toBeGreaterThan(20);
    isThere = true;
    await pass(30);
    expect(connection.online()).toBe(true);
    const { length } = looks;
    await pass(300);
    expect(looks).toHaveLength(length);
    expect(announced).toEqual(['offline', 'online']);
  });

  const happen = (what: string, value: unknown) => () =>
    TestBed.inject(TestSimulatorLink).emit(what, value);
  const signs: [string, () => unknown][] = [
    ['the application resumes', happen('resume', true)],
    ['the phone changes its network', happen('network', true)],
    ['the broker connects', () => events.publish('broker-connected')],
    ['the user taps', () => document.body.click()],
  ];
  it.each(signs)('looks at once when %s', async (_sign, show) => {
    await start();
    await lose();
    await pass(120);
    isThere = true;
    show();
    await pass(0);
    expect(connection.online()).toBe(true);
  });

  it('tells the user of each outage once', async () => {
    isThere = false;
    await start();
    expect(await lose()).toBe('away');
    isThere = true;
    await pass(5);

    const resume = connection.suspendOfflineScreen();
    expect(await lose()).toBe('away');
    resume();
    isThere = true;
    await pass(5);

    expect(await lose()).toBe('announced');
    events.publish('wubo_internet', 'go_offline');
    expect(await lose()).toBe('away');
    isThere = true;
    await pass(5);
    expect(await lose()).toBe('away');
    isThere = true;
    await pass(30);
    expect(await lose()).toBe('announced');
  });
});
