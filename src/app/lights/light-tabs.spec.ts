/*
 * Checks which tabs the picker offers for a light or a group, and how light commands and ids are
 * formed. An unknown light still gets colours and white.
 */
import { LightChannels } from '../core/model/device';
import { brightnessCommand, deviceIdByLight } from './light-commands';
import { tabsOfGroup, tabsOfLight } from './light-tabs';

const [colour, white, warm]: LightChannels[] = [
  { rgb_channel: true },
  { white_chanel: true },
  { www_channel: true },
];

it.each([
  [undefined, 'colors', 'colors white'],
  [colour, 'colors', 'colors'],
  [white, 'white', 'white'],
  [{ ...colour, ...white, ...warm }, 'www', 'colors white www'],
])('opens a light of %o with %s', (channels, first, tabs) => {
  expect(tabsOfLight(channels)).toEqual({ first, tabs: tabs.split(' ') });
});

// An unknown member adds no tab, unlike a lone unknown light. In the second row the members yield
// 'www' and nothing, so 'www' opens; in the third 'colors' follows 'www' and wins.
it.each([
  [[undefined], 'colors', []],
  [[{ ...colour, ...warm }, white], 'www', ['colors', 'white', 'www']],
  [[warm, colour, white], 'colors', ['colors', 'white', 'www']],
])('opens a group of %o with %s', (members, first, tabs) => {
  expect(tabsOfGroup(members)).toEqual({ first, tabs });
});

it('sends the brightness from 0 to 255 with two decimals', () => {
  // 33 per cent is 33 / 100 * 255 = 84.15.
  expect([0, 33, 50, 100].map((percent) => brightnessCommand(percent).value)).toEqual([
    '0.00',
    '84.15',
    '127.50',
    '255.00',
  ]);
});

it('maps members without the cache prefix to their devices', () => {
  const devices = [
    { ud_id: 'd1', switch_appliance: 'a' },
    { ud_id: 'd2', switch_appliance: 'sw_home_b' },
  ];
  expect(deviceIdByLight(devices)).toEqual({ a: 'd1', b: 'd2' });
});
