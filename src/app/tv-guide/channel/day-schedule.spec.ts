import { Airing } from '../../core/model/guide';
import { groupAiringsByDay, isAfterLastDay } from './day-schedule';

const at = (month: number, day: number, hour: number) =>
  new Date(2026, month - 1, day, hour).getTime();
const airing = (_id: string, starttime: number, hours = 2): Airing => ({
  _id,
  programid: _id,
  channelid: '1',
  starttime,
  endtime: starttime + hours * 3_600_000,
  program: {},
});

describe('daySlots', () => {
  // The last evening of a month, the days of which come again in the next.
  const now = at(1, 31, 21);
  const cases: [what: string, airing: Airing, day: number | undefined][] = [
    ['is on now', airing('on', at(1, 31, 20)), 0],
    ['has run since yesterday', airing('long', at(1, 30, 23), 24), 0],
    ['is over', airing('over', at(1, 31, 18)), undefined],
    ['runs past midnight', airing('late', at(1, 31, 23)), 0],
    ['begins at midnight', airing('midnight', at(2, 1, 0)), 1],
    ['comes on the last day', airing('last', at(2, 3, 23)), 3],
    ['comes on the day after', airing('after', at(2, 4, 0)), undefined],
    ['comes on this day of the next month', airing('next', at(3, 1, 20)), undefined],
  ];

  it.each(cases)('files what %s', (_, one, day) => {
    const found = groupAiringsByDay([one], now).flatMap(({ airings }, slot) =>
      airings.length ? slot : [],
    );
    expect(found).toEqual(day === undefined ? [] : [day]);
  });

  it('moves on at midnight', () => {
    const [today] = groupAiringsByDay([airing('film', at(1, 31, 23))], at(2, 1, 0));
    expect(today).toMatchObject({ start: at(2, 1, 0), airings: [{ _id: 'film' }] });
  });

  it('knows when nothing more will be shown', () => {
    expect(isAfterLastDay(airing('last', at(2, 3, 23)), now)).toBe(false);
    expect(isAfterLastDay(airing('after', at(2, 4, 0)), now)).toBe(true);
  });
});
