/*
 * Checks the month functions against fixed local dates, with no component or cloud involved. The
 * cases centre on the edges: ranges that cross a year, days after the end of the range, and
 * weekdays without energy.
 */
import {
  monthRange,
  ordinalSuffix,
  toEnergyMonth,
  totalEnergy,
  weekdayAverages,
} from './energy-months';

const unit = 3_600_000;

describe('months of energy', () => {
  it('end with their last day, the current month now', () => {
    const now = new Date(2027, 0, 5, 14, 30);
    expect(monthRange(now, 0)).toEqual({
      first: new Date(2027, 0, 1),
      timefrom: new Date(2027, 0, 1).getTime(),
      timeto: now.getTime(),
    });
    const { first, timeto } = monthRange(now, 2);
    // Two months before January is month index -2, which `Date` carries over into November of the
    // year before.
    expect(first).toEqual(new Date(2026, 10, 1));
    expect(new Date(timeto)).toEqual(new Date(2026, 10, 30, 23, 59, 59, 999));
  });

  it('add up the rounded days, without future ones', () => {
    // Out of order on purpose, and day 6 lies after the end. Each 1.00044 is rounded to 1 before
    // adding; the raw sum would give 2.501.
    const points = [
      { _id: 5, avg_energy: 1.00044 * unit },
      { _id: 1, avg_energy: 1.00044 * unit },
      { _id: 2, avg_energy: 1_800_000 },
      { _id: 6, avg_energy: 9 * unit },
    ];
    const month = toEnergyMonth(points, new Date(2027, 0, 1), new Date(2027, 0, 5, 9).getTime());
    expect(month.days).toEqual([
      { date: 1, energy_kwh: 1 },
      { date: 2, energy_kwh: 0.5 },
      { date: 5, energy_kwh: 1 },
    ]);
    expect(totalEnergy(month)).toBe(2.5);
  });

  it('average each weekday over the days with energy', () => {
    // January 2027 begins on a Friday.
    const days = [
      { date: 1, energy_kwh: 2 },
      { date: 8, energy_kwh: 0 },
      { date: 15, energy_kwh: 3 },
      { date: 3, energy_kwh: 0 },
    ];
    // Dates 1, 8 and 15 all fall on index 5, as (5 + 1 - 1) % 7 = 5. The zero is not counted, so 5
    // / 2 = 2.5.
    const [sunday, monday, , , , friday] = weekdayAverages({ first: new Date(2027, 0, 1), days });
    expect([sunday, monday, friday]).toEqual([0, undefined, 2.5]);
  });

  it('have days with ordinal suffixes', () => {
    const days = [1, 2, 3, 4, 11, 12, 13, 20, 21, 22, 23, 30, 31];
    expect(days.map(ordinalSuffix).join(' ')).toBe('st nd rd th th th th th st nd rd th st');
  });
});
