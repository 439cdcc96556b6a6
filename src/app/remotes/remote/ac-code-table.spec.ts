/*
 * Runs the code table against the injected SQL service rather than a mock. One test imports two
 * versions of a codeset and checks what is replaced, the other limits the database's size so that
 * an import has to fall back to memory. The table and the service come from the same injector, so
 * the second test can manipulate the database that the table uses.
 */
import { TestBed } from '@angular/core/testing';
import { Codeset } from '../../core/model/infrared';
import { SqlService } from '../../core/storage/sql.service';
import { AcCodeTable } from './ac-code-table';

/**
 * Temperatures are numbers here, while the import turns them into strings; the filters below
 * therefore use strings.
 */
const codeset = (
  version: number,
  ...rows: (readonly [func: string, temp_set: number, code: string])[]
) =>
  ({
    _id: 'codeset_c',
    version,
    is_ac: true,
    keys: rows.map(([func, temp_set, code]) => ({ func, temp_set, code })),
  }) as unknown as Codeset;

it('imports each version of a codeset once', async () => {
  const table = TestBed.inject(AcCodeTable);
  // Stays at 0 if the import reports no progress, which is how a skipped import shows.
  const countImported = async (codeset: Codeset) => {
    let imported = 0;
    await table.importCodeset('unit', 'c', codeset, (rowCount) => (imported = rowCount));
    return imported;
  };
  const codes = async (...filters: object[]) =>
    (await table.find('c', filters, 3)).map(({ code }) => code);

  const first = codeset(1, ['TEMP UP', 21, 'a'], ['MODE DRY', 24, 'b'], ['TEMP UP', 22, 'c']);
  expect(await countImported(first)).toBe(3);
  // The stored version equals the given one, so no rows are written.
  expect(await countImported(first)).toBe(0);
  expect(await codes({ func: 'TEMP UP' })).toEqual(['a', 'c']);
  // No row has 23, so the second filter is tried and finds the row with 24.
  expect(await codes({ func: 'TEMP UP', temp_set: '23' }, { temp_set: '24' })).toEqual(['b']);
  expect(await table.listModes('c')).toEqual(['DRY']);

  // The same number of rows: only the version differs.
  const second = codeset(2, ['TEMP UP', 21, 'd'], ['MODE DRY', 24, 'e'], ['MODE COOL', 24, 'f']);
  expect(await countImported(second)).toBe(3);
  // Codes 'a' and 'c' are gone: a new version replaces the old rows instead of adding to them.
  expect(await codes({ func: 'TEMP UP' })).toEqual(['d']);
  expect(await table.listModes('c')).toEqual(['DRY', 'COOL']);
});

it('works from memory when the storage is full', async () => {
  const table = TestBed.inject(AcCodeTable);
  const sql = TestBed.inject(SqlService);
  const codes = async () =>
    (await table.find('c', [{ func: 'TEMP UP' }], 9)).map(({ code }) => code);
  const load = (version: number, code: string) => {
    const rows = Array.from({ length: 200 }, (_, index) => ['TEMP UP', index, code] as const);
    return table.importCodeset('unit', 'c', codeset(version, ...rows), () => undefined);
  };
  // Imported while there is still room, so that old codes exist which must not turn up later.
  await load(1, 'a');
  // An unrelated table, checked at the end to show that the failed import leaves other data alone.
  await sql.createATable('CREATE TABLE WUBO_BUFFER (id TEXT)');
  await sql.insertData('WUBO_BUFFER VALUES (?)', ['switched offline']);
  // SQLite does not go below the current size, so this forbids further growth. The 200 codes of
  // 500 characters each no longer fit.
  await sql.createATable('PRAGMA max_page_count = 1');

  await load(2, 'b'.repeat(500));
  expect(new Set(await codes())).toEqual(new Set(['b'.repeat(500)]));
  // The table remembers the failure, so this import goes straight to memory.
  await load(2, 'b'.repeat(500));
  // Nine is the limit passed to `find`, not the number of stored rows.
  expect(await codes()).toHaveLength(9);
  expect(await sql.getATuple('WUBO_BUFFER')).toEqual([{ id: 'switched offline' }]);
});
