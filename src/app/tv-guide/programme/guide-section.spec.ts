/*
 * Pins down when a type is split by language: one type with Hindi and Tamil has three sections,
 * while two types keep one each.
 */
import { createGuideSections, programmeTypes } from './guide-section';

const cases: [typeCount: number, languages: string[], sections: Record<string, string>][] = [
  [1, [], { Movie: '' }],
  [1, ['Hindi'], { Movie: 'Hindi' }],
  [1, ['Hindi', 'Tamil'], { Movie: 'Hindi,Tamil', Movie_Hindi: 'Hindi', Movie_Tamil: 'Tamil' }],
  [2, ['Hindi', 'Tamil'], { Movie: 'Hindi,Tamil', 'TV-Series': 'Hindi,Tamil' }],
];
it.each(cases)('%i types in languages %j have sections %j', (typeCount, languages, expected) => {
  const sections = createGuideSections(programmeTypes.slice(0, typeCount), languages, true);
  // Compares keys and languages only, in whatever order the sections come.
  expect(Object.fromEntries(sections.map((section) => [section.key, section.languages]))).toEqual(
    expected,
  );
});
