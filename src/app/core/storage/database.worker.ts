import sqlite3InitModule, { Database, SAHPoolUtil } from '@sqlite.org/sqlite-wasm';
import { taskQueue } from '../task-queue';

/** Opens a database or runs a statement. */
export type DatabaseRequest = { id: number } & (
  { open: string } | { sql: string; bind: unknown[] }
);
export type DatabaseResponse = { id: number } & ({ rows: object[] } | { err: string });

/** For the database, its journals and temporary files. */
const reservedFiles = 6;

let database: Database | undefined;
const runInSequence = taskQueue();

addEventListener('message', ({ data: request }: MessageEvent<DatabaseRequest>) => {
  void runInSequence(async () => {
    try {
      postMessage({ id: request.id, rows: await execute(request) } satisfies DatabaseResponse);
    } catch (error) {
      postMessage({ id: request.id, err: String(error) } satisfies DatabaseResponse);
    }
  });
});

async function execute(request: DatabaseRequest) {
  if ('open' in request) {
    database ??= await openDatabase(request.open);
    return [];
  }
  if (!database) throw new Error('No database is open');
  const { sql, bind } = request;
  return database.exec({
    sql,
    bind: bind as string[],
    rowMode: 'object',
    returnValue: 'resultRows',
  });
}

async function openDatabase(name: string): Promise<Database> {
  const sqlite = await sqlite3InitModule();
  const damages: number[] = [sqlite.capi.SQLITE_CORRUPT, sqlite.capi.SQLITE_NOTADB];
  try {
    const files = await sqlite.installOpfsSAHPoolVfs({
      name: 'wubo',
      // By default all files are deleted when one of them cannot be read for now.
      preserveOnInitFailure: true,
    });
    // Some are missing if the application was closed while it created them.
    await files.reserveMinimumCapacity(reservedFiles);
    try {
      return openFile(files, name);
    } catch (error) {
      // Extended codes have more bits.
      const code = error instanceof sqlite.SQLite3Error ? error.resultCode & 0xff : 0;
      if (!damages.includes(code)) throw error;
      console.info('The database is damaged and is replaced', error);
      for (const file of files.getFileNames()) files.unlink(file);
      return openFile(files, name);
    }
  } catch (error) {
    // Only one browser tab can open the file.
    console.info('Using an in-memory database', error);
    return new sqlite.oo1.DB(':memory:');
  }
}

function openFile({ OpfsSAHPoolDb }: SAHPoolUtil, name: string): Database {
  const file = new OpfsSAHPoolDb(`/${name}`);
  try {
    // With a write-ahead log 1,000 statements take 2 s instead of 10 s. Temporary tables need no storage.
    file.exec(
      `PRAGMA locking_mode = exclusive; PRAGMA journal_mode = wal; PRAGMA synchronous = normal;
       PRAGMA temp_store = memory`,
    );
    return file;
  } catch (error) {
    file.close();
    throw error;
  }
}
