/*
 * Tests the listing and the filtering of provider channels, mostly through `list`, which runs both
 * and joins each number and name into one string.
 */
import { filterChannels, listProviderChannels } from './provider-channels';

/**
 * Atlas has two provider ids and so can appear under two numbers; the last channel has no id and
 * can never be listed.
 */
const channels = {
  a: { channelname: 'Atlas', source2_channel_id: ['hd-a', 'sd-a'] },
  b: { channelname: 'Star Gold', source2_channel_id: ['b'] },
  c: { channelname: 'Acorn', source2_channel_id: ['c'] },
  d: { channelname: 'Without number', source2_channel_id: ['d'] },
  e: { channelname: 'Without id' },
};
const list = (numbers: Record<string, string | number>, text = '') =>
  filterChannels(listProviderChannels(channels, numbers), text).map(
    ({ number, name }) => `${number} ${name}`,
  );

describe('listProviderChannels', () => {
  it('sorts channels by number, even large ones', () => {
    // Sorted as text, 101 would come before 20.
    const numbers = { 'hd-a': '9999999999', 'sd-a': 101, b: '20', c: '7' };
    expect(list(numbers)).toEqual(['7 Acorn', '20 Star Gold', '101 Atlas', '9999999999 Atlas']);
  });

  it('lists each number once and leaves out invalid ones', () => {
    // When two channels share a number, the later one replaces the earlier one.
    expect(list({ b: '101', c: '101' })).toEqual(['101 Acorn']);
    expect(list({ 'hd-a': '07', 'sd-a': '0', b: '7A', c: 'unknown', d: '' })).toEqual([]);
    expect(listProviderChannels(channels, undefined)).toEqual([]);
  });
});

describe('filterChannels', () => {
  // 10 is also part of 210, which shows that a partial number is enough.
  const numbers = { 'sd-a': '10', b: '210', c: '7' };
  const cases: [text: string, found: string[]][] = [
    ['  ', ['7 Acorn', '10 Atlas', '210 Star Gold']],
    ['10', ['10 Atlas', '210 Star Gold']],
    ['10 ', []],
    ['sTaR', ['210 Star Gold']],
    // No channel number starts with 0, so this searches the names.
    ['0', []],
  ];
  it.each(cases)('finds by "%s"', (text, found) => expect(list(numbers, text)).toEqual(found));
});
