/*
 * Checks the room tabs by comparing each tab's name with the joined ids of its appliances. Study
 * comes before Attic because a stands there and is met first; tabs sorted by name would fail.
 */
import { IrAppliance } from '../../core/model/infrared';
import { groupAppliancesByRoom } from './group-appliances';

const paired_ud = { _id: 'ud-1', wd_id: 'blaster' };
/**
 * Two calls with 'Study' give separate objects with the same id, so a and d share a tab only if
 * rooms are compared by id.
 */
const room = (name: string) => ({ _id: name.toLowerCase(), name });
const appliance = (_id: string, fields: Partial<IrAppliance> = {}): IrAppliance => ({
  _id,
  name: _id,
  type: 'TV',
  paired_ud,
  ...fields,
});

describe('groupAppliancesByRoom', () => {
  it('has a tab of all appliances, then one for each room in order of appearance', () => {
    const tabs = groupAppliancesByRoom([
      appliance('a', { room_id: room('Study') }),
      appliance('b', { room_id: null }),
      appliance('c', { room_id: room('Attic') }),
      appliance('d', { room_id: room('Study') }),
    ]);
    expect(
      tabs.map(({ name, appliances }) => [name, appliances.map(({ _id }) => _id).join('')]),
    ).toEqual([
      [undefined, 'abcd'],
      ['Study', 'ad'],
      ['Attic', 'c'],
    ]);
  });
});
