/*
 * Checks how ticks change a group's member list: members keep their order, new ones follow, and
 * one that is selected again is not doubled. "unknown" is a member that is not offered, so isKept
 * decides about it.
 */
import { GroupSwitch } from '../core/model/device';
import { updateMembers } from './update-members';

const member = (id: string) => ({ ud_id: `device of ${id}`, switch_appliance: id });
/**
 * The prefix makes these ids differ from the members' bare ones, so the cases pass only if it is
 * stripped before comparing.
 */
const offered = ['a', 'b', 'c'].map(
  (id) => ({ _id: `switches_room_${id}`, ud_id: `device of ${id}` }) as GroupSwitch,
);

it.each<[string, Record<string, boolean>, boolean, string]>([
  ['no change', {}, true, 'a b unknown'],
  ['one was deselected and another selected', { a: false, c: true }, true, 'b unknown c'],
  ['one was selected again', { a: true }, true, 'a b unknown'],
  ['the unknown member is no longer in the home', {}, false, 'a b'],
])('keeps members that were not deselected: %s', (_, changed, stays, expected) => {
  const ticks = { offered, changed: new Map(Object.entries(changed)), isKept: () => stays };
  const members = updateMembers(['a', 'b', 'unknown'].map(member), ticks);
  expect(members).toEqual(expected.split(' ').map(member));
});
