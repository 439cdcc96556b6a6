/*
 * Checks the conversions between dial angle, kelvin and tint at both ends and the middle of the
 * arc. At 0 degrees the share is 135 / 270 = 0.5, hence 2000 + 0.5 * 4535 = 4267.5 K.
 */
import { angleOf, isOutsideArc, parseKelvin, kelvinOf, kelvinText, tintOf } from './temperature';

it.each([
  [225, 2000, '#ffe2a2'],
  [0, 4267.5, '#ffffff'],
  [135, 6535, '#e0f5fe'],
])('%i degrees on the dial are %d kelvin, shown as %s', (angle, kelvin, tint) => {
  expect(kelvinOf(angle)).toBe(kelvin);
  expect(angleOf(kelvin)).toBe(angle);
  expect(tintOf(angle)).toBe(tint);
  expect(isOutsideArc(angle)).toBe(false);
});

it('rounds the temperature for lights up to whole kelvin', () => {
  expect([4267.5, 2000, 6535].map(kelvinText)).toEqual(['K4268', 'K2000', 'K6535']);
  expect(['K4268', '#ffc400', '', undefined].map(parseKelvin)).toEqual([
    4268,
    undefined,
    undefined,
    undefined,
  ]);
});
