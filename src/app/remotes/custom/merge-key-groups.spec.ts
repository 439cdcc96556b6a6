import { KeyGroup } from '../../core/model/infrared';
import { mergeKeyGroups } from './merge-key-groups';

/** "tv:MENU,UP ac:ON" as the cloud takes it. */
const groups = (text: string): KeyGroup[] =>
  text.split(' ').flatMap((part) => {
    const [irapp, keys = ''] = part.split(':');
    const names = keys.split(',').filter(Boolean);
    return irapp ? [{ irapp, keys: names.map((name) => ({ name })) }] : [];
  });

it.each<[what: string, mine: string, before: string, now: string, saved: string]>([
  ['nobody else has changed', 'tv:UP,MENU ac:ON', 'tv:MENU', 'tv:MENU', 'tv:UP,MENU ac:ON'],
  ['another phone has composed one', 'tv:UP', '', 'tv:MENU ac:ON', 'tv:UP,MENU ac:ON'],
  ['the answer to the first attempt was lost', 'tv:UP ac:', '', 'tv:UP ac:', 'tv:UP ac:'],
  ['another phone has taken a key away', 'tv:MENU,UP', 'tv:MENU', 'tv:', 'tv:UP'],
  ['a key was taken away here', 'tv:', 'tv:MENU', 'tv:MENU,UP', 'tv:UP'],
])('saves what was composed when %s', (_, mine, before, now, saved) => {
  expect(mergeKeyGroups(groups(mine), groups(before), groups(now))).toEqual(groups(saved));
});
