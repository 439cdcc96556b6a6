import { createGuideSections, programmeTypes } from './guide-section';

const cases: [count: number, languages: string[], rows: Record<string, string>][] = [
  [1, [], { Movie: '' }],
  [1, ['Hindi'], { Movie: 'Hindi' }],
  [1, ['Hindi', 'Tamil'], { Movie: 'Hindi,Tamil', Movie_Hindi: 'Hindi', Movie_Tamil: 'Tamil' }],
  [2, ['Hindi', 'Tamil'], { Movie: 'Hindi,Tamil', 'TV-Series': 'Hindi,Tamil' }],
];
it.each(cases)('%i types in the languages %j have the rows %j', (count, languages, expected) => {
  const rows = createGuideSections(programmeTypes.slice(0, count), languages, true);
  expect(Object.fromEntries(rows.map((row) => [row.key, row.languages]))).toEqual(expected);
});
