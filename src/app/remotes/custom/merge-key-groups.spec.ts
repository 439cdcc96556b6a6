/*
 * Runs `mergeKeyGroups` on a table of cases written in a short text form, which `parseGroups`
 * turns into key groups for the inputs and the expected result alike.
 */
import { KeyGroup } from '../../core/model/infrared';
import { mergeKeyGroups } from './merge-key-groups';

/** Parses "tv:MENU,UP ac:ON" into key groups. */
const parseGroups = (text: string): KeyGroup[] =>
  text.split(' ').flatMap((part) => {
    const [irapp, keys = ''] = part.split(':');
    // "ac:" has no names, and `filter(Boolean)` drops the empty string, which leaves a group
    // without keys.
    const names = keys.split(',').filter(Boolean);
    // An empty text splits into one empty part, which must yield no group.
    return irapp ? [{ irapp, keys: names.map((name) => ({ name })) }] : [];
  });

it.each<[title: string, edited: string, original: string, latest: string, merged: string]>([
  ['nobody else has changed it', 'tv:UP,MENU ac:ON', 'tv:MENU', 'tv:MENU', 'tv:UP,MENU ac:ON'],
  ['another phone has created one', 'tv:UP', '', 'tv:MENU ac:ON', 'tv:UP,MENU ac:ON'],
  ['the response to the first attempt was lost', 'tv:UP ac:', '', 'tv:UP ac:', 'tv:UP ac:'],
  ['another phone has removed a key', 'tv:MENU,UP', 'tv:MENU', 'tv:', 'tv:UP'],
  ['the user has removed a key', 'tv:', 'tv:MENU', 'tv:MENU,UP', 'tv:UP'],
])('merges the selected keys when %s', (_title, edited, original, latest, merged) => {
  expect(mergeKeyGroups(parseGroups(edited), parseGroups(original), parseGroups(latest))).toEqual(
    parseGroups(merged),
  );
});
