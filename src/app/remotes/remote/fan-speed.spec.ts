/*
 * Checks stepping, direct speeds of one or two digits, and unrelated keys.
 */
import { speedAfter } from './fan-speed';

it.each([
  ['FAN UP', 3],
  ['FAN DOWN', 1],
  ['SET SPEED 5', 5],
  ['SET SPEED 12', 12],
  ['POWER', 2],
])('%s changes speed 2 to %i', (key, speed) => {
  expect(speedAfter(key, 2)).toBe(speed);
});
