import { filterAddedText } from './letters-only';

/**
 * In the fourth case the old text matches from the end, so only "Big 7 " is filtered and both its
 * spaces stay.
 */
const cases: [before: string, after: string, expected: string][] = [
  ['', 'La7_', 'La'],
  ['TV 2', 'TV 2s', 'TV 2s'],
  ['TV 2', 'TV 22', 'TV 2'],
  ['TV 2', 'Big 7 TV 2', 'Big  TV 2'],
  ['Fan', 'Fan വിളക്ക്', 'Fan വിളക്ക്'],
  ['Lamp 😀', 'Lamp 😁', 'Lamp '],
];

it.each(cases)(
  'removes the digits and symbols added when "%s" becomes "%s"',
  (before, after, expected) => {
    expect(filterAddedText(before, after)).toBe(expected);
  },
);
