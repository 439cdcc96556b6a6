import sqlite3InitModule, { Database } from '@sqlite.org/sqlite-wasm';

/** A statement to run, or a database to open first. */
export type DatabaseRequest = { id: number } & (
  { open: string } | { sql: string; bind: unknown[] }
);
export type DatabaseResponse = { id: number } & ({ rows: object[] } | { err: string });

/** The database, its journals, and some to spare. */
const reservedFiles = 6;

let database: Database | undefined;
let turn: Promise<void> = Promise.resolve();

addEventListener('message', ({ data: job }: MessageEvent<DatabaseRequest>) => {
  turn = turn.then(async () => {
    try {
      postMessage({ id: job.id, rows: await execute(job) } satisfies DatabaseResponse);
    } catch (error) {
      postMessage({ id: job.id, err: String(error) } satisfies DatabaseResponse);
    }
  });
});

async function execute(job: DatabaseRequest) {
  if ('open' in job) {
    database ??= await openDatabase(job.open);
    return [];
  }
  if (!database) throw new Error('No database is open');
  const { sql, bind } = job;
  return database.exec({
    sql,
    bind: bind as string[],
    rowMode: 'object',
    returnValue: 'resultRows',
  });
}

async function openDatabase(name: string): Promise<Database> {
  const sqlite = await sqlite3InitModule();
  try {
    const files = await sqlite.installOpfsSAHPoolVfs({ name: 'wubo' });
    // Too few are left when the application was closed while it made them.
    await files.reserveMinimumCapacity(reservedFiles);
    const file = new files.OpfsSAHPoolDb(`/${name}`);
    // With a write-ahead log 1,000 statements take 2 s instead of 10.
    file.exec(
      'PRAGMA locking_mode = exclusive; PRAGMA journal_mode = wal; PRAGMA synchronous = normal',
    );
    return file;
  } catch (error) {
    // Only one tab can hold the file.
    console.info('The database works in memory only', error);
    return new sqlite.oo1.DB(':memory:');
  }
}
