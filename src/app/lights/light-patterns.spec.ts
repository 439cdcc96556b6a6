/*
 * Checks that stored patterns, even an empty one, survive parsing and serializing unchanged, and
 * that presets are shown first but not stored.
 */
import { PATTERN_PRESETS, patternText, withPresets, toStoredPatterns } from './light-patterns';

it('serializes and parses patterns', () => {
  const stored = [
    { _id: 'p1', name: 'Party', pattern: '#ff0000,500,#0000ff,1500' },
    { _id: 'p2', name: 'Empty', pattern: '' },
  ];
  const shown = withPresets(stored);
  expect(shown.slice(0, 2)).toEqual(PATTERN_PRESETS);
  // Two presets precede it, so the first stored pattern is at index 2.
  expect(shown[2]?.pattern).toEqual([
    { color: '#ff0000', duration: 500 },
    { color: '#0000ff', duration: 1500 },
  ]);
  expect(toStoredPatterns(shown)).toEqual(stored);
  expect(patternText(shown[1]!.pattern)).toBe('#FF0000,200,#00FF00,200,#0000FF,200');
});
