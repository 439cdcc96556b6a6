/*
 * Checks four helper functions behind the programme details: star ratings, the today test, the
 * splitting of sources and the codes for a recording. The functions are called directly, without
 * an Angular test bed. Many inputs sit right next to a limit, so that a changed comparison or
 * rounding step fails a row.
 */
import { SetTopBox } from '../set-top-box/set-top-box';
import { isToday } from './programme-facts';
import { recordingCodes } from './programme-recorder';
import { parseSources } from './programme-sources';
import { starsOf } from './rating';

describe('starsOf', () => {
  const cases = [
    [100, 0.5],
    [140, 1],
    [730, 3.5],
    [740, 4],
    [860, 4.5],
    [999, 5],
    [1000, 5],
  ] as const;
  it.each(cases)('gives a rating of %s %s stars', (rating, stars) =>
    expect(starsOf(rating)).toBe(stars),
  );
});

describe('isToday', () => {
  it.each([
    ['yesterday', -3, -1, false],
    ['over midnight until today', -1, 1, true],
    ['from tonight on', 23, 25, true],
    ['from midnight on', 24, 25, false],
  ])('tells whether a programme %s is on today', (_when, begins, ends, expected) => {
    // Hours count from today's local midnight and may leave the range 0 to 23: -3 is 21:00
    // yesterday and 25 is 01:00 tomorrow. With 24, the start equals the end of today, which must
    // not count as today.
    const at = (hours: number) => new Date().setHours(hours, 0, 0, 0);
    expect(isToday({ starttime: at(begins), endtime: at(ends) })).toBe(expected);
  });
});

describe('parseSources', () => {
  it('separates streaming services from videos', () => {
    const sources = [
      { type: 'full', source: 'voot.extra:987:2' },
      { type: 'full', source: ':12' },
      { type: 'trailer', source: 'YouTube:abc' },
      { source: 'YouTube' },
      { source: null },
    ];
    // Three of the five entries must drop out: ':12' has no provider, 'YouTube' has no id, and the
    // last has no source text.
    const { streams, videos } = parseSources({ sources });
    expect(streams.map(({ provider, id }) => [provider, id])).toEqual([['voot', '987']]);
    expect(videos.map(({ id }) => id)).toEqual(['abc']);
    expect(parseSources({ sources: null })).toEqual({ streams: [], videos: [] });
  });
});

describe('recordingCodes', () => {
  const codesFor = (number: string, keys: object, type = 1, more = {}) => {
    const codeset = { _id: 'box', type, keys: [{ ...keys }], ...more };
    return recordingCodes(new SetTopBox({ id: 'box', codeset: () => codeset }), number);
  };
  const keys = { 1: '0x1', 2: '0x2', RECORD: '0xA', STOP: '0xB' };

  it('tunes before recording', () =>
    expect(codesFor('21', keys)).toEqual({ start_codeset: '0x2,0x1,0xA', end_codeset: '0xB' }));

  it('alternates the code of repeated digits, which would count as one long press', () => {
    // The second pass must give the same codes, because the toggle starts unmasked in each call.
    // With mask 0x80, the second and fourth codes are masked: 1 becomes 0x81 and 0xA becomes 0x8a.
    for (const _again of [1, 2])
      expect(codesFor('112', keys, 1, { mask: '0x80' })?.start_codeset).toBe('0x1,0x81,0x2,0x8a');
  });

  it.each([
    ['the number is unknown', 'unknown', keys, 1],
    ['a digit has no key', '23', keys, 1],
    ['there is no stop key', '21', { ...keys, STOP: '' }, 1],
    [
      'the signals are raw',
      '1',
      { 1: { code: 'a' }, RECORD: { code: 'b' }, STOP: { code: 'c' } },
      2,
    ],
  ])('returns undefined when %s', (_why, number, some, type) =>
    expect(codesFor(number, some, type)).toBeUndefined(),
  );
});
