import { IrAppliance } from '../../core/model/infrared';
import { groupAppliancesByRoom } from './group-appliances';

const paired_ud = { _id: 'ud-1', wd_id: 'blaster' };
const room = (name: string) => ({ _id: name.toLowerCase(), name });
const appliance = (_id: string, more: Partial<IrAppliance> = {}): IrAppliance => ({
  _id,
  name: _id,
  type: 'TV',
  paired_ud,
  ...more,
});

describe('tabsOf', () => {
  it('has a tab for each room in the order of the appliances; what stands nowhere is under all', () => {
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
