/*
 * Measures how long the application takes to start under different conditions: first visit, cloud
 * switched off, stored session, emptied caches, mobile network and large home. The signed-in cases
 * first sign in and let the dashboard settle, then open a new page in the same browser context,
 * which keeps the stored data. The time comes from the watcher, which `open` installs with the
 * selector to wait for.
 */
import { gzipSync } from 'node:zlib';
import { measureHeap } from './memory.ts';
import type { BenchPhone } from './bench-phone.ts';

/**
 * Waits for the promise in the page. It gives NaN if the page was opened without an awaited
 * selector.
 */
const getLoadTime = (phone: BenchPhone) => phone.page.evaluate(() => watcher.loadedAt);

/**
 * Needs a context that has not signed in. Sizes are those of the scripts after gzip, in thousands
 * of bytes, whatever compression the server used.
 */
export async function measureFirstStart(phone: BenchPhone) {
  const scripts: string[] = [];
  // Registered before `open`, or the first scripts would be missed.
  phone.context.on('response', (response) => {
    if (response.headers()['content-type']?.includes('javascript')) scripts.push(response.url());
  });
  await phone.open('/login', 'input[autocomplete=username]');
  const signInMs = await getLoadTime(phone);
  const field = phone.page.getByRole('textbox', { name: 'Email/Phone' });
  await field.pressSequentially('asha');
  // A painted field may not work yet, so typing proves that the form accepts input.
  if ((await field.inputValue()) !== 'asha')
    throw new Error('The field does not take what is typed');
  await phone.page.waitForLoadState('networkidle');
  const { request } = phone.context;
  const sizes = scripts.map(async (url) => gzipSync(await (await request.get(url)).body()).length);
  const bytes = (await Promise.all(sizes)).reduce((sum, size) => sum + size, 0);
  return { signIn: [signInMs], scripts: [bytes / 1000] };
}

/**
 * Signs in and waits while the cloud still answers, so that the later start has stored data to
 * show.
 */
export async function measureStartWithoutCloud(phone: BenchPhone) {
  await phone.signIn();
  await phone.wait();
  await phone.platform.post('power', { cloud: false });
  await phone.open('/app/rooms', 'rooms-room-tile .name');
  return { cachedStart: [await getLoadTime(phone)] };
}

/** The dashboard with current counters and shortcuts. */
const completeDashboard = 'home-counters:not(.renewing)';

/** Runs in the page: resource times and long tasks, in milliseconds since the page load. */
const readStartTimings = () => {
  const all = performance.getEntriesByType('resource') as PerformanceResourceTiming[];
  // The end of the latest matching download, or 0 if nothing matches.
  const last = (part: RegExp) =>
    Math.max(0, ...all.filter(({ name }) => part.test(name)).map(({ responseEnd }) => responseEnd));
  const scripts = all.filter(({ name }) => /[.]js$/.test(name));
  return {
    code: last(/(main|home)[^/]*[.]js$/),
    cloud: last(/userdevices[/]mydevices/),
    broker: watcher.firstMessageAt,
    tasks: watcher.longTasks.reduce((sum, task) => sum + task, 0),
    bytes: scripts.reduce((sum, { encodedBodySize }) => sum + encodedBodySize, 0),
  };
};

/** Starts the application with a stored session and waits for the complete dashboard. */
async function startSignedIn(phone: BenchPhone) {
  // `open` creates a new page, so times count from this start and not from the sign-in.
  await phone.open('/', completeDashboard);
  const start = await getLoadTime(phone);
  return { start, ...(await phone.page.evaluate(readStartTimings)) };
}

/**
 * The reset has to come before the sign-in. Without a device count the home stays as it is.
 */
async function signInAndWait(phone: BenchPhone, deviceCount?: number) {
  if (deviceCount) await phone.platform.post('reset', { devices: deviceCount });
  await phone.platform.signIn(phone.page);
  await phone.page.locator(completeDashboard).waitFor();
  await phone.wait(3000);
}

/** The usual start, split into its parts. */
export async function measureHomeStart(phone: BenchPhone) {
  await signInAndWait(phone);
  // Drawing is what remains after the last of the three inputs: a start of 900 ms with code at
  // 300, cloud at 500 and broker at 450 leaves 400 ms.
  const { start, code, cloud, broker, tasks, bytes } = await startSignedIn(phone);
  return {
    home: [start],
    homeCode: [code],
    homeCloud: [cloud],
    homeBroker: [broker],
    homeDrawing: [start - Math.max(code, cloud, broker)],
    homeTasks: [tasks],
    homeScripts: [bytes / 1000],
  };
}

/** A start with only the session stored and no caches. */
export async function measureFirstHomeStart(phone: BenchPhone) {
  await signInAndWait(phone);
  await phone.page.evaluate(async () => {
    for (const key of ['wubo_counts', 'wubo_measured', 'wubo_domainMap'])
      localStorage.removeItem(key);
    await new Promise<void>((done) => {
      indexedDB.open('wubo_cache').onsuccess = ({ target }) => {
        const change = (target as IDBOpenDBRequest).result.transaction('values', 'readwrite');
        change.objectStore('values').openCursor().onsuccess = (found) => {
          const cursor = (found.target as IDBRequest<IDBCursorWithValue | null>).result;
          // This entry is the session token.
          if (cursor && cursor.key !== 'wubook') cursor.delete();
          // Moves on past the kept token too; at the end the cursor is null and the transaction
          // can complete.
          cursor?.continue();
        };
        // Resolves only once the deletions are committed, so the next start cannot read old
        // entries.
        change.oncomplete = () => done();
      };
    });
  });
  await phone.devtools.send('Network.clearBrowserCache');
  return { firstHome: [(await startSignedIn(phone)).start] };
}

/** The usual start over a mobile network. */
export async function measureHomeStartOnMobile(phone: BenchPhone) {
  await signInAndWait(phone);
  // Set after the sign-in, because `open` applies it to the next page. The throughput is in bytes
  // per second, so this is 10 Mbit/s.
  phone.network = { latency: 40, downloadThroughput: 1_250_000, uploadThroughput: 1_250_000 };
  return { homeAway: [(await startSignedIn(phone)).start] };
}

/** The usual start in a home of 500 devices. */
export async function measureLargeHomeStart(phone: BenchPhone) {
  await signInAndWait(phone, 500);
  const { start } = await startSignedIn(phone);
  await phone.wait(3000);
  return { homeOfMany: [start], heapOfMany: [(await measureHeap(phone)) / 1e6] };
}
