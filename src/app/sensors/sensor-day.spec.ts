import { toHourValues } from './sensor-day';

it.each([
  ['lux', 512, 50],
  ['temp', 26.456, 26.46],
])('tells the hours of %s in the unit of its reading', (sensor, val, value) => {
  expect(toHourValues([{ _id: 3, val }], sensor)).toMatchObject([{ value }]);
});
