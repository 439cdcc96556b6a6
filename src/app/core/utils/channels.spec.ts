/*
 * Checks the way from a channel to the codes that dial it, and the reverse question of whether
 * codes belong to a codeset. The small tables of keys, channels and numbers are shared by the
 * tests, and `tune` fills in the arguments that stay the same.
 */
import { Codeset } from '../model/infrared';
import { getCodesForChannel, isFromCodeset, switchToChannel } from './channels';

const keys = { 0: 'zero', 1: 'one', 5: 'five', 7: 'seven' };
const codeset: Codeset = { _id: 'c', type: 1, protocol: 2, len: 32, keys: [keys] };
const channels = {
  news: { source2_channel_id: ['none', 'second', 'third'] },
  sport: { source2_channel_id: ['unknown'] },
};
/**
 * "none" has no entry here, so the search moves on to the next source; the text "unknown" counts
 * as no number.
 */
const numbers = { second: 105, third: 7, unknown: 'unknown' };

const tune = (channel?: string, typed?: number) =>
  switchToChannel(
    channel,
    [{}, {}, {}, { channels }],
    numbers,
    'ud',
    'wd',
    [codeset],
    'app',
    typed,
  );

it('dials a channel digit by digit', () => {
  expect(getCodesForChannel(105, keys, 1)).toBe('one,zero,five');
  expect(getCodesForChannel(7, keys)).toBe('seven');
  // The lengths may be text or numbers: "30" and 4 add up to 34. A key without `first_seq_len`
  // gets no `len`.
  const raw = { 1: { code: 'a', first_seq_len: '30', sec_seq_len: 4 }, 2: { code: 'b' } };
  expect(getCodesForChannel(12, raw, 2)).toEqual([
    { code: 'a', first_seq_len: '30', sec_seq_len: 4, len: 34 },
    { code: 'b' },
  ]);
  // The length is added to a copy; the codeset's own key must stay unchanged.
  expect(raw[1]).not.toHaveProperty('len');
  expect([getCodesForChannel('12A', keys), getCodesForChannel('', keys)]).toEqual([
    undefined,
    undefined,
  ]);
});

it('recognises the codes of a codeset, also masked ones', () => {
  // With this mask, key 2 is also known as 0x82, since 0x2 XOR 0x80 is 0x82. One foreign code is
  // enough to reject the whole list.
  const masked: Codeset = { _id: 'm', mask: '0x80', keys: [{ 1: '0x1', 2: '0x2' }] };
  const raw: Codeset = { _id: 'r', type: 2, keys: [{ 1: { code: '1,2' }, 2: { code: '3,4' } }] };
  const results = [
    isFromCodeset('0x1,0x82', masked),
    isFromCodeset('0x1,0x3', masked),
    isFromCodeset([{ code: '3,4', len: 68 }], raw),
    isFromCodeset([{ code: '5,6' }], raw),
    isFromCodeset('0x1', raw),
  ];
  expect(results).toEqual([true, false, true, false, false]);
});

it("tunes to the provider's number of a channel or to a typed number", () => {
  expect(tune('news')).toMatchObject({ channelid: '105', codes: 'one,zero,five', stb_type: 1 });
  expect(tune('news')).not.toHaveProperty('mask');
  // A typed number takes precedence, so the channel's missing number does not matter.
  expect(tune('sport', 7)).toMatchObject({ channelid: '7' });
  expect(['sport', 'missing', undefined].map((channel) => tune(channel))).toEqual(
    Array(3).fill('NO CHANNEL'),
  );
});
