import { filterChannels, listProviderChannels } from './provider-channels';

const channels = {
  a: { channelname: 'Atlas', source2_channel_id: ['hd-a', 'sd-a'] },
  b: { channelname: 'Star Gold', source2_channel_id: ['b'] },
  c: { channelname: 'Acorn', source2_channel_id: ['c'] },
  d: { channelname: 'Without number', source2_channel_id: ['d'] },
  e: { channelname: 'Without id' },
};
const listed = (numbers: Record<string, string | number>, text = '') =>
  filterChannels(listProviderChannels(channels, numbers), text).map(
    ({ number, name }) => `${number} ${name}`,
  );

describe('providerChannels', () => {
  it('are in the order of their numbers, however large one is', () => {
    const numbers = { 'hd-a': '9999999999', 'sd-a': 101, b: '20', c: '7' };
    expect(listed(numbers)).toEqual(['7 Acorn', '20 Star Gold', '101 Atlas', '9999999999 Atlas']);
  });

  it('have one row a number, and none for what is no plain number', () => {
    expect(listed({ b: '101', c: '101' })).toEqual(['101 Acorn']);
    expect(listed({ 'hd-a': '07', 'sd-a': '0', b: '7A', c: 'unknown', d: '' })).toEqual([]);
    expect(listProviderChannels(channels, undefined)).toEqual([]);
  });
});

describe('channelsLike', () => {
  const numbers = { 'sd-a': '10', b: '210', c: '7' };
  const cases: [text: string, found: string[]][] = [
    ['  ', ['7 Acorn', '10 Atlas', '210 Star Gold']],
    ['10', ['10 Atlas', '210 Star Gold']],
    ['10 ', []],
    ['sTaR', ['210 Star Gold']],
    // No number begins so: it is looked for in the names.
    ['0', []],
  ];
  it.each(cases)('finds by "%s"', (text, found) => expect(listed(numbers, text)).toEqual(found));
});
