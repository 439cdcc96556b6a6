import { TestBed } from '@angular/core/testing';
import { AcCode, DATABASE, SqlService } from './sql.service';

describe('SqlService', () => {
  let sql: SqlService;
  beforeEach(() => (sql = TestBed.inject(SqlService)));

  const key = (func: string): AcCode => ({
    code: `code of ${func}`,
    fan_set: 'LOW',
    first_seq_len: 100,
    func,
    mode_set: 'COOL',
    power_set: 'ON',
    sec_seq_len: 20,
    swing_set: 'OFF',
    temp_set: '24',
  });
  const codeset = [{ keys: ['POWER ON', 'MODE COOL', 'MODE COOL', "MODE O'DRY"].map(key) }];
  const funcs = async () =>
    (await sql.getATuple<{ func: string }>('AC_REMOTE')).map(({ func }) => func);

  it('stores each key of a codeset once, also after an incomplete attempt', async () => {
    await sql.openDb(DATABASE);
    await sql.moveRemoteToDb();
    const progress = [0];
    const fill = (force?: boolean) => sql.insertDataInTable('A', codeset, 'C', progress, force);

    await fill();
    expect(await funcs()).toEqual(codeset[0]!.keys.map(({ func }) => func));
    expect(await fill()).toBeUndefined();
    expect(progress).toEqual([4]);

    await fill(true);
    await sql.updateData('AC_REMOTE', 'codeset = ? WHERE func = ?', ['other', 'POWER ON']);
    await fill();
    expect(progress).toEqual([12]);
    expect((await funcs()).length).toBe(5);

    const modes = `WHERE codeset = ? AND func LIKE 'MODE%'`;
    expect(await sql.getModes('AC_REMOTE', modes, ['C'])).toEqual([
      { func: 'MODE COOL' },
      { func: "MODE O'DRY" },
    ]);
  });

  it('stores a JSON text in a table', async () => {
    const table = {
      table: 'WUBO_META',
      columns: 'meta_str TEXT, id TEXT',
      column: 'meta_str',
      id: '1',
    };
    expect(await sql.readJson(table)).toBeUndefined();
    await sql.replaceJson(table, { meta: "it's 1" });
    await sql.replaceJson(table, { meta: 2 });
    expect(await sql.readJson(table)).toEqual({ meta: 2 });
    expect(await sql.getATuple('WUBO_META')).toEqual([{ meta_str: '{"meta":2}', id: '1' }]);
  });

  it('rejects with the error and the statement', async () => {
    await expect(sql.createATable('CREATE TABLE A (a)')).rejects.toMatchObject({
      err: 'No database is open',
    });
    await sql.openDb(DATABASE);
    await expect(sql.getATuple('MISSING')).rejects.toMatchObject({
      err: expect.stringContaining('no such table'),
      tx: 'SELECT * FROM MISSING ',
    });
  });
});
