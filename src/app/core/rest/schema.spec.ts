/*
 * Runs `sanitize` on small replies and checks both what is left and whether the result counts as
 * intact.
 */
import { isIntact, sanitize, Schema } from './schema';

describe('sanitize', () => {
  const home: Schema = { 'rooms?': [{ id: 'id' }], 'info?': {}, 'watts?': 'number' };
  const cases: [what: string, reply: object, expected: object | undefined, isIntact?: boolean][] = [
    [
      'keeps a valid response',
      { rooms: [{ id: 'a' }], watts: 3 },
      { rooms: [{ id: 'a' }], watts: 3 },
    ],
    ['removes null', { rooms: null, info: null, watts: 3 }, { rooms: [], watts: 3 }],
    ['removes wrong types', { rooms: 'none', info: [1], watts: 3 }, { rooms: [], watts: 3 }, false],
    ['drops invalid items', { rooms: [{ id: 'a' }, { id: 7 }] }, { rooms: [{ id: 'a' }] }, false],
    ['rejects a response without any part', { rooms: 'none', watts: null }, undefined],
  ];
  // Rows without a fourth value expect an intact answer: a null field is removed without making
  // the answer incomplete, a wrong type is not.
  it.each(cases)('%s', (_what, reply, expected, isComplete = true) => {
    const answer = sanitize(home, reply) as object | undefined;
    // Strict, so a removed field has to be gone, not merely undefined.
    expect(answer).toStrictEqual(expected);
    if (answer) expect(isIntact(answer)).toBe(isComplete);
  });
});
