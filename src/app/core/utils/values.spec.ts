/*
 * Checks the helpers for values, names, lists and colours with small tables of inputs and results,
 * mostly edge cases. Several expectations record identity as well as content, since callers can
 * depend on whether they get the same object back.
 */
import { hexToRgbA, hexToRGB, isHex } from './colours';
import {
  cloneAnObject,
  isASCII,
  isEmpty,
  normaliseVals,
  sorter,
  validateNameForAlphaSpaces,
  visibleLength,
} from './values';

describe('isEmpty', () => {
  it.each([[undefined], [null], [''], ['null'], ['undefined'], [0], [false], [[]]])(
    'is true for %j',
    (value) => {
      expect(isEmpty(value)).toBe(true);
    },
  );
  // Values are compared without conversion, so the text "0" is not empty although the number 0 is.
  it.each([['0'], [' '], [{}], [[0]], [1]])('is false for %j', (value) => {
    expect(isEmpty(value)).toBe(false);
  });
});

it('sorts in place, by a second key if the first is equal', () => {
  const list = [
    { hour: 9, mins: 30 },
    { hour: 10, mins: 0 },
    { hour: 9, mins: 5 },
  ];
  expect(sorter(list, 'hour', 'mins')).toBe(list);
  expect(list.map(({ hour, mins }) => `${hour}:${mins}`)).toEqual(['9:5', '9:30', '10:0']);
  // Texts compare by character code, which puts "B" (66) before "a" (97). An empty second key
  // means no tie-break.
  expect(sorter([{ _id: 'b' }, { _id: 'B' }, { _id: 'a' }], '_id', '')).toEqual([
    { _id: 'B' },
    { _id: 'a' },
    { _id: 'b' },
  ]);
});

it('copies deeply, also with circular references', () => {
  const when = new Date();
  const source: Record<string, unknown> = { list: [{ name: 'a' }], when };
  source.self = source;
  const copy = cloneAnObject(source) as { list: { name: string }[]; when: Date; self: unknown };
  copy.list[0]!.name = 'b';
  expect(source.list).toEqual([{ name: 'a' }]);
  // Only arrays and plain objects are copied; a date is shared with the source, and a circular
  // reference leads back to the source itself.
  expect(copy.when).toBe(when);
  expect(copy.self).toBe(source);
});

it.each([
  ['Living Room', true],
  ['TV/Hall', true],
  ['Room 1', false],
  ["Kids' room", false],
  ['Café', true],
  ['వంటగది', true],
  ['', false],
])('validates the name "%s"', (name, fine) => {
  expect(validateNameForAlphaSpaces(name)).toBe(fine);
});

it.each([
  ['abc', 0],
  [undefined, 0],
  [0, 0],
  [55, 50],
])('converts %s of 110 to percent', (value, percent) => {
  // The minimum of 10 has no influence: 100 × 55 / 110 = 50. Text that is no number gives 0.
  expect(normaliseVals(value, 10, 110)).toBe(percent);
});

it('converts colours', () => {
  expect(hexToRGB('#e79427')).toBe('rgb(231, 148, 39)');
  expect(['#f00', '#FF0000', 'red'].map((text) => hexToRgbA(text, '0.2'))).toEqual([
    'rgba(255,0,0,0.2)',
    'rgba(255,0,0,0.2)',
    '',
  ]);
  expect(['#abc', '#abcd', 'abc'].map(isHex)).toEqual(['#abc', false, false]);
});

it('recognises ASCII texts', () => {
  expect(['', 'a~', 'é', '\n', 7].map(isASCII)).toEqual([true, true, false, false, false]);
});

it('counts characters as users see them', () => {
  // The family is several code points joined into one visible character, and the Malayalam word's
  // six code points form four.
  expect(['', 'Ana', '👨‍👩‍👧', 'മലയാളം'].map(visibleLength)).toEqual([0, 3, 1, 4]);
});
