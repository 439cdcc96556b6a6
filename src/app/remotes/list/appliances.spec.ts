/*
 * Checks how appliances are sorted into room tabs and which of them count as televisions for a
 * set-top box. The cases build on a helper whose default is a paired TV without a room, and they
 * compare ids only.
 */
import { IrAppliance } from '../../core/model/infrared';
import { pairedTelevision, tabsOf, televisionsOf } from './appliances';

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
    const tabs = tabsOf([
      appliance('a', { room_id: room('Study') }),
      appliance('b', { room_id: null }),
      appliance('c', { room_id: room('Attic') }),
      appliance('d', { room_id: room('Study') }),
    ]);
    // Joined ids show both membership and order: 'ad' puts a before d in Study, and b, whose room
    // is null, turns up in 'abcd' alone.
    expect(
      tabs.map(({ name, appliances }) => [name, appliances.map(({ _id }) => _id).join('')]),
    ).toEqual([
      [undefined, 'abcd'],
      ['Study', 'ad'],
      ['Attic', 'c'],
    ]);
  });
});

describe('the televisions of a set-top box', () => {
  // The cloud also writes that there is no blaster as a word.
  const unpaired = 'null' as unknown as null;
  const all = [
    appliance('one', { room_id: room('Study') }),
    appliance('two', { paired_ud: unpaired }),
    appliance('three', { type: 'Projector' }),
  ];

  it('have a blaster', () => {
    expect(televisionsOf(all).map(({ _id }) => _id)).toEqual(['one']);
  });

  it.each([
    ['one', 'one'],
    ['gone', undefined],
    [undefined, undefined],
  ])('are paired by their ids (%s)', (id, found) => {
    // An undefined id makes paired_appliance undefined as well, so the last row stands for a box
    // without a pairing.
    const box = appliance('box', { paired_appliance: id && { appliance: id } });
    expect(pairedTelevision(box, all)?._id).toBe(found);
  });
});
