/*
 * Covers the rounding to two decimals, the letter for each sign, and a missing half.
 */
import { formatCoordinates } from './format-coordinates';

it.each([
  [{ lati: '12.971598', longi: '77.594566' }, '12.97° N, 77.59° E'],
  [{ lati: '-33.8688', longi: '-0.1276' }, '33.87° S, 0.13° W'],
  [{ lati: '12.971598' }, undefined],
])('formats the coordinates of %o', (home, text) => {
  expect(formatCoordinates(home)).toBe(text);
});
