/*
 * Checks how `listBlasters` orders and filters a small home with three rooms and one device
 * outside them. Lamps and fans stand for devices that are no blasters.
 */
import { UserDevice } from '../../core/model/device';
import { listBlasters, DeviceGroup } from './blasters';

/**
 * `IR` is a boolean here, which the tested code turns into a number: true becomes 1 and counts as
 * a blaster.
 */
const device = (_id: string, isBlaster = true) =>
  ({ _id, device_info: { sensors_capability: { IR: isBlaster } } }) as unknown as UserDevice;
const home: DeviceGroup[] = [
  { room_id: 'hall', room_name: 'Hall', devices: [device('a'), device('lamp', false)] },
  { room_id: 'loft', room_name: 'Loft', devices: [device('b')] },
  { room_id: 'study', room_name: 'Study', devices: [device('fan', false)] },
  { devices: [device('c')] },
];

// The study has just a fan, so its group is dropped and the result equals the one without a
// preferred room.
it.each([
  ['loft', { Loft: ['b'], other: ['c', 'a'] }],
  ['study', { other: ['c', 'a', 'b'] }],
  [undefined, { other: ['c', 'a', 'b'] }],
])('lists the blasters of room %s first', (room, expected) => {
  const groups = listBlasters(room, home).map(({ room_name = 'other', devices }) => [
    room_name,
    devices.map(({ _id }) => _id),
  ]);
  expect(Object.fromEntries(groups)).toEqual(expected);
});
