import { LightPattern } from '../lights/lights.modals';

/** Takes the stored patterns apart: a text of colours, each followed by its duration. */
export const lightPatterns = (
  stored: { _id: string; name: string; pattern: string }[],
): LightPattern[] =>
  stored.map(({ _id, name, pattern }) => {
    const parts = pattern ? pattern.split(',') : [];
    const colours = parts.filter((_, at) => at % 2 === 0);
    return {
      ...{ _id, name, preset: false },
      pattern: colours.map((color, at) => ({ color, duration: parseInt(parts[2 * at + 1] ?? '') })),
    };
  });
