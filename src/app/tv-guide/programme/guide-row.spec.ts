/*
 * Checks how the numbers of types and languages decide the rows: two languages add a row each to a
 * single type, but none to two types.
 */
import { programmeTypes } from '../tabs/guide-filters';
import { guideRows } from './guide-row';

const cases: [count: number, languages: string[], rows: Record<string, string>][] = [
  [1, [], { Movies: '' }],
  [1, ['Hindi'], { Movies: 'Hindi' }],
  [
    1,
    ['Hindi', 'Tamil'],
    { Movies: 'Hindi,Tamil', 'Hindi Movies': 'Hindi', 'Tamil Movies': 'Tamil' },
  ],
  [2, ['Hindi', 'Tamil'], { Movies: 'Hindi,Tamil', 'TV Shows': 'Hindi,Tamil' }],
];
it.each(cases)('%i types in the languages %j have the rows %j', (count, languages, expected) => {
  const rows = guideRows(programmeTypes.slice(0, count), languages, true);
  // Keyed by title, so the order of the rows is not compared.
  expect(Object.fromEntries(rows.map((row) => [row.title, row.languages]))).toEqual(expected);
});
