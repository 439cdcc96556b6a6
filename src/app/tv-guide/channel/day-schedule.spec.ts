/*
 * Checks to which of the four days an airing is assigned and where the schedule ends. The times
 * are local and fixed, so the results do not depend on the day or the time zone of the test run.
 */
import { Airing } from '../../core/model/guide';
import { groupAiringsByDay, isAfterLastDay } from './day-schedule';

/**
 * Takes months from 1, while Date counts them from 0.
 */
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

describe('groupAiringsByDay', () => {
  // The end of a month: the next one has the same day numbers.
  const now = at(1, 31, 21);
  // The day is an index from today, 31 January; undefined means that the airing is in no group.
  // The one that started yesterday runs from 23:00 for 24 hours, so at 21:00 it is still on.
  const cases: [title: string, airing: Airing, day: number | undefined][] = [
    ['is on now', airing('on', at(1, 31, 20)), 0],
    ['started yesterday', airing('long', at(1, 30, 23), 24), 0],
    ['has ended', airing('over', at(1, 31, 18)), undefined],
    ['runs past midnight', airing('late', at(1, 31, 23)), 0],
    ['starts at midnight', airing('midnight', at(2, 1, 0)), 1],
    ['is on the last day', airing('last', at(2, 3, 23)), 3],
    ['is on the day after', airing('after', at(2, 4, 0)), undefined],
    ['is on the same day of the next month', airing('next', at(3, 1, 20)), undefined],
  ];

  it.each(cases)('assigns an airing that %s', (_title, one, day) => {
    // Collects the index of each day that holds the airing, so a second assignment would fail the
    // test too.
    const found = groupAiringsByDay([one], now).flatMap(({ airings }, index) =>
      airings.length ? index : [],
    );
    expect(found).toEqual(day === undefined ? [] : [day]);
  });

  // Three hours later the same film, on from 23:00 to 1:00, is an airing that began yesterday.
  it('starts a new day at midnight', () => {
    const [today] = groupAiringsByDay([airing('film', at(1, 31, 23))], at(2, 1, 0));
    expect(today).toMatchObject({ start: at(2, 1, 0), airings: [{ _id: 'film' }] });
  });

  it('knows when an airing is after the last day', () => {
    expect(isAfterLastDay(airing('last', at(2, 3, 23)), now)).toBe(false);
    expect(isAfterLastDay(airing('after', at(2, 4, 0)), now)).toBe(true);
  });
});
