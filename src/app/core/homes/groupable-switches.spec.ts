/*
 * Checks which pairs of switch and group type `findGroupableSwitches` returns for a small home,
 * and in which order.
 */
import { RoomsDeviceList, SwitchType, UserDevice } from '../model/device';
import { findGroupableSwitches } from './groupable-switches';

/**
 * The record id differs from `wd_id`, so that mixing them up fails the test: device a has the
 * `_id` record-a.
 */
const device = (wd_id: string, ...types: SwitchType[]): UserDevice => ({
  _id: `record-${wd_id}`,
  wd_id,
  device_name: wd_id,
  switch_appliances: types.map((switch_type, index) => ({
    _id: `${wd_id}-${index + 1}`,
    UDid: `record-${wd_id}`,
    switch_no: index + 1,
    switch_type,
  })),
});

it('offers dimmers in rooms for two types of groups, and no two-button switches', () => {
  const list: RoomsDeviceList = {
    rooms: [
      { room_id: 'r', room_name: 'Hall', devices: [device('a', 'regulator', 'color', 'dual')] },
    ],
    other_devices: [device('b', 'toggle', 'regulator')],
  };
  // Switch a-1 appears twice, a-3 (`dual`) not at all, and b-2 once because it has no room.
  expect(
    findGroupableSwitches(list).map(({ _id, group_type, ud_id, room }) => [
      _id,
      group_type,
      ud_id,
      room?.room_name,
    ]),
  ).toEqual([
    ['a-1', 'regulator', 'record-a', 'Hall'],
    ['a-1', 'toggle', 'record-a', 'Hall'],
    ['a-2', 'color', 'record-a', 'Hall'],
    ['b-1', 'toggle', 'record-b', undefined],
    ['b-2', 'regulator', 'record-b', undefined],
  ]);
});
