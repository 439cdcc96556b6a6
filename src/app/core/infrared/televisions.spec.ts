/*
 * Checks which appliances count as televisions with a blaster, and that a set-top box finds its
 * own among them by id.
 */
import { IrAppliance } from '../model/infrared';
import { pairedTelevision, televisionsOf } from './televisions';

const paired_ud = { _id: 'ud-1', wd_id: 'blaster' };
const appliance = (_id: string, more: Partial<IrAppliance> = {}): IrAppliance => ({
  _id,
  name: _id,
  type: 'TV',
  paired_ud,
  ...more,
});

describe('televisionsOf and pairedTelevision', () => {
  // The cloud may send the text "null".
  const unpaired = 'null' as unknown as null;
  // 'two' is dropped although its text is truthy, 'three' because of its type.
  const all = [
    appliance('one'),
    appliance('two', { paired_ud: unpaired }),
    appliance('three', { type: 'Projector' }),
  ];

  it('lists televisions with a blaster', () => {
    expect(televisionsOf(all).map(({ _id }) => _id)).toEqual(['one']);
  });

  it.each([
    ['one', 'one'],
    ['gone', undefined],
    [undefined, undefined],
  ])('finds the paired television by its id (%s)', (id, found) => {
    // Without an id, paired_appliance is undefined and the search finds nothing.
    const box = appliance('box', { paired_appliance: id && { appliance: id } });
    expect(pairedTelevision(box, all)?._id).toBe(found);
  });
});
