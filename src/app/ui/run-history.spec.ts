/*
 * Checks the grouping on a list already sorted newest first, with times at midnight and late
 * evening and one that cannot be parsed.
 */
import { groupByDay } from './run-history';

it('groups runs by local day and drops those without a time', () => {
  const at = (day: number, hour: number) => new Date(2027, 2, day, hour).toISOString();
  const runs = [at(10, 9), at(10, 0), 'nonsense', at(9, 23), at(9, 1), at(7, 12)];
  const all = groupByDay(runs, (time) => time);
  expect(all.map(({ runs }) => runs.length)).toEqual([2, 2, 1]);
  expect(all.map(({ day }) => new Date(day).getDate())).toEqual([10, 9, 7]);
});
