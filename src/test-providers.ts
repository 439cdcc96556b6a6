import { Service } from '@angular/core';
import { provideIonicAngular } from '@ionic/angular/provide';
import { provideTranslateService } from '@ngx-translate/core';
// The pages say here what they are opened with.
import type {} from './app/shell/app.routes';
import { overlayControllers } from './app/core/dialogs/overlays';
import type { DatabaseResponse, DatabaseRequest } from './app/core/storage/database.worker';
import { DATABASE_WORKER } from './app/core/storage/sql.service';
import { KEY_VALUE_FILES, KeyValueFile, KeyRange } from './app/platform/key-value-file';
import { providePlatform } from './app/platform/platform.providers';
import { SimulatorLink } from './app/platform/simulator-link';

/** The phone of a unit test: what is so around it is set in `state`, what it did stands in `done`. */
@Service()
export class TestSimulatorLink implements Pick<
  SimulatorLink,
  'get' | 'on' | 'report' | 'request' | 'ready'
> {
  readonly ready = Promise.resolve();
  readonly reports: [what: string, details: object][] = [];
  state: Record<string, unknown> = {};
  private listeners: [happening: string, handler: (value: never) => void][] = [];

  get = <Value>(key: string) => this.state[key] as Value | undefined;
  on = (happening: string, handler: (value: never) => void) => {
    this.listeners.push([happening, handler]);
    return () => void (this.listeners = this.listeners.filter(([, other]) => other !== handler));
  };
  report = (what: string, details: object = {}) => void this.reports.push([what, details]);
  request = <Reply>(question: string): Promise<Reply> =>
    question in this.state
      ? Promise.resolve(this.state[question] as Reply)
      : Promise.reject(new Error(`Nobody answers ${question}`));

  emit(event: string, value: unknown) {
    for (const [topic, handler] of this.listeners) if (topic === event) handler(value as never);
  }
}

/** jsdom has no IndexedDB. */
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

/** Node's own SQLite in place of the one in the worker. */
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

// A busy machine takes its time: no test fails because something took longer than a second.
vi.setConfig({ testTimeout: 20_000 });
const { waitFor, waitUntil } = vi;
const timeout = 15_000;
vi.waitFor = (callback) => waitFor(callback, { timeout });
vi.waitUntil = (callback) => waitUntil(callback, { timeout });

// What still waits for something on the page would wake up when there is none any more.
afterAll(() =>
  Promise.all(
    [...document.querySelectorAll('ion-loading')].map((overlay) => overlay.dismiss()),
  ).then(() => undefined),
);

// As in an application that runs for a while.
await Promise.all(Object.values(overlayControllers).map((load) => load()));

export default [
  provideIonicAngular({ mode: 'ios', useSetInputAPI: true, animated: false }),
  provideTranslateService({ lang: 'en' }),
  providePlatform(),
  { provide: SimulatorLink, useExisting: TestSimulatorLink },
  { provide: KEY_VALUE_FILES, useValue: () => new MemoryFile() },
  { provide: DATABASE_WORKER, useValue: databaseWorker },
];
