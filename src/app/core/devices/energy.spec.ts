/*
 * Checks how `updateEnergy` sorts, converts and adds up the hours, and what it keeps of an earlier
 * result.
 */
import { noEnergy, updateEnergy } from './energy';

it('converts joules by hour to kWh', () => {
  const points = [13, 12, 0, 11].map((_id) => ({ _id, avg_energy: 1758584 * (_id === 0 ? 1 : 2) }));
  const today = updateEnergy(points, 1, noEnergy);
  // The joules are added before rounding: 7 * 1758584 J is 3.42 kWh, although the rounded values
  // add up to 3.43.
  expect(today).toEqual({
    day: 1,
    total: 3.42,
    values: [0.49, 0.98, 0.98, 0.98],
    labels: ['12AM', '11AM', '12PM', '1PM'],
  });
  expect(updateEnergy([], 1, today)).toBe(today);
  for (const noConsumption of [[], [{ _id: 3, avg_energy: 0 }]])
    expect(updateEnergy(noConsumption, 2, today).total, 'on the next day').toBeUndefined();
});
