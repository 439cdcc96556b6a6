import { Service } from '@angular/core';
import { provideIonicAngular } from '@ionic/angular/provide';
import { provideTranslateService } from '@ngx-translate/core';
// Declares the parameters of all pages.
import type {} from './app/shell/app.routes';
import { overlayControllers } from './app/core/dialogs/overlays';
import type { DatabaseResponse, DatabaseRequest } from './app/core/storage/database.worker';
import { DATABASE_WORKER } from './app/core/storage/sql.service';
import { KEY_VALUE_FILES, KeyValueFile, KeyRange } from './app/platform/key-value-file';
import { providePlatform } from './app/platform/platform.providers';
import { SimulatorLink } from './app/platform/simulator-link';

/** The simulated phone of a unit test. Set its `state`; calls are recorded in `reports`. */
@Service()
export class TestSimulatorLink implements Pick<
  SimulatorLink,
  'get' | 'on' | 'report' | 'request' | 'ready'
> {
  readonly ready = Promise.resolve();
  readonly reports: [event: string, details: object][] = [];
  state: Record<string, unknown> = {};
  private listeners: [event: string, handler: (value: never) => void][] = [];

  get = <Value>(key: string) => this.state[key] as Value | undefined;
  on = (event: string, handler: (value: never) => void) => {
    this.listeners.push([event, handler]);
    return () => void (this.listeners = this.listeners.filter(([, other]) => other !== handler));
  };
  report = (event: string, details: object = {}) => void this.reports.push([event, details]);
  request = <Reply>(name: string): Promise<Reply> =>
    name in this.state
      ? Promise.resolve(this.state[name] as Reply)
      : Promise.reject(new Error(`No simulated answer to ${name}`));

  emit(event: string, value: unknown) {
    for (const [topic, handler] of this.listeners) if (topic === event) handler(value as never);
  }
}

/** Replaces IndexedDB, which jsdom lacks. */
export class MemoryFile implements KeyValueFile {
  private readonly values = new Map<string, unknown>();

  async read(...keys: KeyRange[]) {
    return keys.flatMap((each) => this.keysIn(each).map((key) => this.values.get(key)));
  }

  async write({ drop = [], put = [] }: Parameters<KeyValueFile['write']>[0]) {
    for (const key of drop.flatMap((each) => this.keysIn(each))) this.values.delete(key);
    for (const [key, value] of put) this.values.set(key, value);
  }

  private keysIn(keys: KeyRange) {
    const belongs = (key: string) =>
      typeof keys === 'string' ? key === keys : key >= keys.from && key < keys.below;
    return [...this.values.keys()].filter(belongs).sort();
  }
}

interface Sqlite {
  DatabaseSync: new (path: string) => {
    prepare(sql: string): { all(...bind: unknown[]): object[] };
  };
}
declare const process: { getBuiltinModule(name: 'node:sqlite'): Sqlite };

/** Replaces the database worker by Node's SQLite. */
function databaseWorker() {
  const { DatabaseSync } = process.getBuiltinModule('node:sqlite');
  const database = new DatabaseSync(':memory:');
  const worker = {
    onmessage: (_answer: { data: DatabaseResponse }) => undefined as unknown,
    postMessage(job: DatabaseRequest) {
      let done: DatabaseResponse;
      try {
        const bind = 'sql' in job ? job.bind : [];
        const rows = 'sql' in job ? database.prepare(job.sql).all(...bind) : [];
        done = { id: job.id, rows };
      } catch (error) {
        done = { id: job.id, err: String(error) };
      }
      queueMicrotask(() => worker.onmessage({ data: done }));
    },
  };
  return worker as unknown as Worker;
}

const realTimeout = setTimeout;

/** Advances the fake timers. Storage is encrypted outside of them, in threads, and gets the time to end. */
export async function passTime(ms: number) {
  for (let part = 0; part < 5; part++) {
    await vi.advanceTimersByTimeAsync(ms / 5);
    // Takes as long as other encryption does on this machine at the moment.
    for (let step = 0; step < 4; step++) await crypto.subtle.digest('SHA-256', new Uint8Array(1));
    await new Promise((done) => realTimeout(done));
  }
}

// Generous limits, so that no test fails on a busy machine.
vi.setConfig({ testTimeout: 20_000 });
const { waitFor, waitUntil } = vi;
const timeout = 15_000;
vi.waitFor = (callback) => waitFor(callback, { timeout });
vi.waitUntil = (callback) => waitUntil(callback, { timeout });

// Open loaders would otherwise run code after the page was destroyed.
afterAll(() =>
  Promise.all(
    [...document.querySelectorAll('ion-loading')].map((overlay) => overlay.dismiss()),
  ).then(() => undefined),
);

// Loaded in advance, as in an application that has been running for a while.
await Promise.all(Object.values(overlayControllers).map((load) => load()));

export default [
  provideIonicAngular({ mode: 'ios', useSetInputAPI: true, animated: false }),
  provideTranslateService({ lang: 'en' }),
  providePlatform(),
  { provide: SimulatorLink, useExisting: TestSimulatorLink },
  { provide: KEY_VALUE_FILES, useValue: () => new MemoryFile() },
  { provide: DATABASE_WORKER, useValue: databaseWorker },
];
