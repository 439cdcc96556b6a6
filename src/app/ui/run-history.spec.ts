import { byDay } from './run-history';

it('puts each run under its local day, also when the next page goes on with the day', () => {
  const at = (day: number, hour: number) => new Date(2027, 2, day, hour).toISOString();
  const timeOf = (time: string) => time;
  const first = byDay([], [at(10, 9), at(10, 0), 'nonsense', at(9, 23)], timeOf);
  const all = byDay(first, [at(9, 1), at(7, 12)], timeOf);
  expect(all.map(({ runs }) => runs.length)).toEqual([2, 2, 1]);
  expect(all.map(({ day }) => new Date(day).getDate())).toEqual([10, 9, 7]);
  expect(all[0]).toBe(first[0]);
});
