import { InjectionToken, inject, Service } from '@angular/core';
import type { DatabaseResponse, DatabaseRequest } from './database.worker';

export type SqlValue = string | number | null;
export type SqlRow = Record<string, SqlValue>;

/** The rows that the statement `tx` returned. */
export interface SqlResult {
  tx: string;
  res: SqlRow[];
}

export class SqlError extends Error {
  constructor(
    readonly err: string,
    readonly tx?: string,
  ) {
    super(err);
  }
}

/** One key of an air conditioner's codeset. */
export interface AcCode {
  code: string;
  fan_set: string;
  first_seq_len: number;
  func: string;
  mode_set: string;
  power_set: string;
  sec_seq_len: number;
  swing_set: string;
  temp_set: string;
}
export type StoredAcCode = AcCode & { codeset: string };

/** A JSON text in a table: its `column` in the row with this `id`. */
export interface JsonCell {
  table: string;
  /** Column definitions for CREATE TABLE. */
  columns: string;
  column: string;
  id: string;
}

export const DATABASE = 'wubo_ac.db';

export const DATABASE_WORKER = new InjectionToken<() => Worker>('database worker', {
  factory: () => () =>
    new Worker(new URL('./database.worker', import.meta.url), { type: 'module' }),
});

const acColumns: [name: keyof StoredAcCode, type: string][] = [
  ['codeset', 'TEXT'],
  ['code', 'TEXT'],
  ['fan_set', 'TEXT'],
  ['first_seq_len', 'INTEGER'],
  ['func', 'TEXT'],
  ['mode_set', 'TEXT'],
  ['power_set', 'TEXT'],
  ['sec_seq_len', 'INTEGER'],
  ['swing_set', 'TEXT'],
  ['temp_set', 'TEXT'],
];

/**
 * The phone's SQLite database, loaded on first use. Statements run in the order of the calls, with
 * all values bound as arguments.
 */
@Service()
export class SqlService {
  private readonly createWorker = inject(DATABASE_WORKER);
  private worker?: Worker;
  private readonly pendingRequests = new Map<number, (response: DatabaseResponse) => void>();
  private lastRequestId = 0;

  async openDb(name: string): Promise<'Created'> {
    this.worker ??= this.startWorker();
    await this.request({ open: name });
    return 'Created';
  }

  createATable = (statement: string) => this.run(statement);

  getATuple = async <Found = SqlRow>(table: string, tail = '', args: SqlValue[] = []) =>
    (await this.run(`SELECT * FROM ${table} ${tail}`, args)).res as Found[];

  getModes = async (table: string, tail = '', args: SqlValue[] = []) =>
    (await this.run(`SELECT DISTINCT func FROM ${table} ${tail}`, args)).res as { func: string }[];

  async checkTableExistence(table: string): Promise<0 | 1> {
    const found = await this.getATuple('sqlite_master', `WHERE type = 'table' AND name = ?`, [
      table,
    ]);
    return found.length ? 1 : 0;
  }

  insertData = (tail: string, args: SqlValue[]) => this.run(`INSERT INTO ${tail}`, args);

  updateData = (table: string, set: string, args: SqlValue[]) =>
    this.run(`UPDATE ${table} SET ${set}`, args);

  /** A temporary table needs no storage, and hides the stored one until the application is closed. */
  moveRemoteToDb = (kind: 'TEMP' | '' = '') =>
    this.run(
      `CREATE ${kind} TABLE IF NOT EXISTS AC_REMOTE (${acColumns.map((each) => each.join(' ')).join()})`,
    );

  /** Stores the keys of a codeset unless all are stored already, counting them in `progress[0]`. */
  async insertDataInTable(
    _appliance: string,
    codesets: { keys: AcCode[] }[],
    codeset: string,
    progress: number[],
    force = false,
  ): Promise<SqlResult[] | undefined> {
    const keys = codesets[0]?.keys ?? [];
    const stored = await this.getATuple('AC_REMOTE', 'WHERE codeset = ?', [codeset]);
    if (stored.length && stored.length >= keys.length && !force) return undefined;
    if (stored.length) await this.run('DELETE FROM AC_REMOTE WHERE codeset = ?', [codeset]);
    const statement = `INSERT OR REPLACE INTO AC_REMOTE VALUES (${acColumns.map(() => '?').join()})`;
    // One transaction is much faster. No other statement gets in between, as all are queued at
    // once.
    const begin = this.run('BEGIN');
    const inserted = keys.map(async (key) => {
      const row: StoredAcCode = { ...key, codeset };
      const result = await this.run(
        statement,
        acColumns.map(([name]) => row[name] ?? null),
      );
      progress[0] = (progress[0] ?? 0) + 1;
      return result;
    });
    const [results] = await Promise.all([Promise.all(inserted), begin, this.run('COMMIT')]);
    return results;
  }

  async readJson<Content>({ table, column, id }: JsonCell): Promise<Content | undefined> {
    await this.openDb(DATABASE);
    if (!(await this.checkTableExistence(table))) return undefined;
    const [row] = await this.getATuple(table, 'WHERE id = ?', [id]);
    return row && (JSON.parse(String(row[column])) as Content);
  }

  async replaceJson({ table, columns, column, id }: JsonCell, content: unknown): Promise<void> {
    const text = JSON.stringify(content);
    await this.openDb(DATABASE);
    await this.createATable(`CREATE TABLE IF NOT EXISTS ${table} (${columns})`);
    const [row] = await this.getATuple(table, 'WHERE id = ?', [id]);
    if (row) await this.updateData(table, `${column} = ? WHERE id = ?`, [text, id]);
    else await this.insertData(`${table} (${column}, id) VALUES (?, ?)`, [text, id]);
  }

  private async run(tx: string, bind: SqlValue[] = []): Promise<SqlResult> {
    return { tx, res: (await this.request({ sql: tx, bind })) as SqlRow[] };
  }

  private request(
    request: { open: string } | { sql: string; bind: SqlValue[] },
  ): Promise<object[]> {
    return new Promise((resolve, reject) => {
      if (!this.worker) return reject(new SqlError('No database is open'));
      const id = ++this.lastRequestId;
      this.pendingRequests.set(id, (response) => {
        if ('rows' in response) resolve(response.rows);
        else reject(new SqlError(response.err, 'sql' in request ? request.sql : undefined));
      });
      this.worker.postMessage({ id, ...request } satisfies DatabaseRequest);
    });
  }

  private startWorker(): Worker {
    void navigator.storage?.persist();
    const worker = this.createWorker();
    const settle = (response: DatabaseResponse) => {
      this.pendingRequests.get(response.id)?.(response);
      this.pendingRequests.delete(response.id);
    };
    worker.onmessage = ({ data }: MessageEvent<DatabaseResponse>) => settle(data);
    worker.onerror = ({ message }) => {
      delete this.worker;
      for (const id of this.pendingRequests.keys()) settle({ id, err: message || 'no database' });
    };
    return worker;
  }
}
