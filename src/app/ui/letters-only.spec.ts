import { filterAddedText } from './letters-only';

const cases: [before: string, after: string, kept: string][] = [
  ['', 'La7_', 'La'],
  ['TV 2', 'TV 2s', 'TV 2s'],
  ['TV 2', 'TV 22', 'TV 2'],
  ['TV 2', 'Big 7 TV 2', 'Big  TV 2'],
  ['Fan', 'Fan വിളക്ക്', 'Fan വിളക്ക്'],
  ['Lamp 😀', 'Lamp 😁', 'Lamp '],
];

it.each(cases)('takes digits and signs out of what "%s" gained in "%s"', (before, after, kept) => {
  expect(filterAddedText(before, after)).toBe(kept);
});
