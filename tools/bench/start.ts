import { gzipSync } from 'node:zlib';
import { heap } from './memory.ts';
import type { Phone } from './phone.ts';

const loaded = (phone: Phone) => phone.page.evaluate(() => watcher.loaded);

export async function firstStart(phone: Phone) {
  const scripts: string[] = [];
  phone.context.on('response', (response) => {
    if (response.headers()['content-type']?.includes('javascript')) scripts.push(response.url());
  });
  await phone.open('/login', 'input[autocomplete=username]');
  const signInMs = await loaded(phone);
  const field = phone.page.getByRole('textbox', { name: 'Email/Phone' });
  await field.pressSequentially('asha');
  if ((await field.inputValue()) !== 'asha')
    throw new Error('The field does not take what is typed');
  await phone.page.waitForLoadState('networkidle');
  const sizes = scripts.map(async (url) => gzipSync(await (await fetch(url)).bytes()).length);
  const bytes = (await Promise.all(sizes)).reduce((sum, size) => sum + size, 0);
  return { signIn: [signInMs], scripts: [bytes / 1000] };
}

export async function startWithoutCloud(phone: Phone) {
  await phone.enter();
  await phone.rest();
  await phone.platform.post('power', { cloud: false });
  await phone.open('/app/rooms', 'rooms-room-tile .name');
  return { cachedStart: [await loaded(phone)] };
}

/** The dashboard as its user wants it: how many lamps are on, as they say themselves, and his shortcuts. */
const complete = 'home-counters:not(.renewing)';

/** What the page notes of its own start, in milliseconds from its beginning. */
const course = () => {
  const all = performance.getEntriesByType('resource') as PerformanceResourceTiming[];
  const last = (part: RegExp) =>
    Math.max(0, ...all.filter(({ name }) => part.test(name)).map(({ responseEnd }) => responseEnd));
  const scripts = all.filter(({ name }) => /[.]js$/.test(name));
  return {
    code: last(/(main|home)[^/]*[.]js$/),
    cloud: last(/userdevices[/]mydevices/),
    broker: watcher.heard,
    tasks: watcher.longTasks.reduce((sum, task) => sum + task, 0),
    bytes: scripts.reduce((sum, { encodedBodySize }) => sum + encodedBodySize, 0),
  };
};

/** A second start with a session on the phone, until the dashboard is complete. */
async function homeStart(phone: Phone) {
  await phone.open('/', complete);
  const start = await loaded(phone);
  return { start, ...(await phone.page.evaluate(course)) };
}

async function signedIn(phone: Phone, devices?: number) {
  if (devices) await phone.platform.post('reset', { devices });
  await phone.platform.signIn(phone.page);
  await phone.page.locator(complete).waitFor();
  await phone.rest(3000);
}

/** What people wait for who take out their phone to switch off a lamp, and what takes how long. */
export async function home(phone: Phone) {
  await signedIn(phone);
  const { start, code, cloud, broker, tasks, bytes } = await homeStart(phone);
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

/** The first start with a session: the phone remembers who uses it, and nothing else. */
export async function firstHome(phone: Phone) {
  await signedIn(phone);
  await phone.page.evaluate(async () => {
    for (const key of ['wubo_counts', 'wubo_measured', 'wubo_domainMap'])
      localStorage.removeItem(key);
    await new Promise<void>((done) => {
      indexedDB.open('wubo_cache').onsuccess = ({ target }) => {
        const change = (target as IDBOpenDBRequest).result.transaction('values', 'readwrite');
        change.objectStore('values').openCursor().onsuccess = (found) => {
          const cursor = (found.target as IDBRequest<IDBCursorWithValue | null>).result;
          // The token.
          if (cursor && cursor.key !== 'wubook') cursor.delete();
          cursor?.continue();
        };
        change.oncomplete = () => done();
      };
    });
  });
  await phone.devtools.send('Network.clearBrowserCache');
  return { firstHome: [(await homeStart(phone)).start] };
}

/** A second start over a telephone network. */
export async function homeAway(phone: Phone) {
  await signedIn(phone);
  phone.network = { latency: 40, downloadThroughput: 1_250_000, uploadThroughput: 1_250_000 };
  return { homeAway: [(await homeStart(phone)).start] };
}

/** A second start in a home of 500 devices. */
export async function homeOfMany(phone: Phone) {
  await signedIn(phone, 500);
  const { start } = await homeStart(phone);
  await phone.rest(3000);
  return { homeOfMany: [start], heapOfMany: [(await heap(phone)) / 1e6] };
}
