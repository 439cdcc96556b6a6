import { TestBed } from '@angular/core/testing';
import { Codeset } from '../../core/model/infrared';
import { AcCodeTable } from './ac-code-table';

const codeset = (version: number, ...rows: [func: string, temp_set: number, code: string][]) =>
  ({
    _id: 'codeset_c',
    version,
    is_ac: true,
    keys: rows.map(([func, temp_set, code]) => ({ func, temp_set, code })),
  }) as unknown as Codeset;

it('takes over each version of a codeset once, whoever fetched it', async () => {
  const table = TestBed.inject(AcCodeTable);
  const copied = async (set: Codeset) => {
    const progress = [0];
    await table.importCodeset('unit', 'c', set, progress);
    return progress[0];
  };
  const codes = async (...wishes: object[]) =>
    (await table.find('c', wishes, 3)).map(({ code }) => code);

  const first = codeset(1, ['TEMP UP', 21, 'a'], ['MODE DRY', 24, 'b'], ['TEMP UP', 22, 'c']);
  expect(await copied(first)).toBe(3);
  expect(await copied(first)).toBe(0);
  expect(await codes({ func: 'TEMP UP' })).toEqual(['a', 'c']);
  expect(await codes({ func: 'TEMP UP', temp_set: '23' }, { temp_set: '24' })).toEqual(['b']);
  expect(await table.listModes('c')).toEqual(['DRY']);

  // As many rows as before: only the version tells that they are others.
  const second = codeset(2, ['TEMP UP', 21, 'd'], ['MODE DRY', 24, 'e'], ['MODE COOL', 24, 'f']);
  expect(await copied(second)).toBe(3);
  expect(await codes({ func: 'TEMP UP' })).toEqual(['d']);
  expect(await table.listModes('c')).toEqual(['DRY', 'COOL']);
});
