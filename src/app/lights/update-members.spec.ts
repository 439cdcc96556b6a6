import { GroupSwitch } from '../core/model/device';
import { updateMembers } from './update-members';

const member = (id: string) => ({ ud_id: `device of ${id}`, switch_appliance: id });
const offered = ['a', 'b', 'c'].map(
  (id) => ({ _id: `switches_room_${id}`, ud_id: `device of ${id}` }) as GroupSwitch,
);

it.each<[string, Record<string, boolean>, boolean, string]>([
  ['nothing was ticked', {}, true, 'a b unknown'],
  ['one was unticked and another ticked', { a: false, c: true }, true, 'b unknown c'],
  ['one was ticked again', { a: true }, true, 'a b unknown'],
  ['the home no longer holds the unknown one', {}, false, 'a b'],
])('keeps who was not unticked: %s', (_, changed, stays, expected) => {
  const ticks = { offered, changed: new Map(Object.entries(changed)), isKept: () => stays };
  const members = updateMembers(['a', 'b', 'unknown'].map(member), ticks);
  expect(members).toEqual(expected.split(' ').map(member));
});
