/*
 * Checks that lux averages become percentages, while other readings are rounded to two decimals.
 */
import { toHourValues } from './sensor-day';

it.each([
  ['lux', 512, 50],
  ['temp', 26.456, 26.46],
])('converts the hourly values of %s to the unit of the live value', (sensor, val, value) => {
  expect(toHourValues([{ _id: 3, val }], sensor)).toMatchObject([{ value }]);
});
