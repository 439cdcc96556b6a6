import { Camera } from '../core/model/camera';
import { UserDevice } from '../core/model/device';
import { findRoomsWithNewDevices, toSections } from './device-sections';

const device = (_id: string) => ({ _id }) as UserDevice;
const camera = (_id: string, room?: string) =>
  ({ _id, room_id: room ? { _id: room, name: room.toUpperCase() } : null }) as Camera;

it('adds cameras to their rooms, including rooms without devices', () => {
  const rooms = [{ room_id: 'hall', room_name: 'HALL', devices: [device('lamp')] }];
  const cameras = [
    camera('east', 'attic'),
    camera('west', 'hall'),
    camera('gate'),
    camera('up', 'attic'),
  ];
  const sections = toSections({ rooms, other_devices: [] }, cameras).map(
    ({ room_name, devices, cameras: seen }) => [
      room_name,
      ...[...devices, ...seen].map(({ _id }) => _id),
    ],
  );
  expect(sections).toEqual([
    ['HALL', 'lamp', 'west'],
    ['ATTIC', 'east', 'up'],
    [undefined, 'gate'],
  ]);
});

it('finds the rooms of new devices and cameras, also of ones that had no room at first', () => {
  const list = (inHall: string[], others: string[]) => ({
    rooms: [{ room_id: 'hall', room_name: 'HALL', devices: inHall.map(device) }],
    other_devices: others.map(device),
  });
  const before = toSections(list(['lamp'], []), []);
  const added = toSections(list(['lamp'], ['fan']), [camera('gate')]);
  const placed = toSections(list(['lamp', 'fan'], []), [camera('gate', 'attic')]);
  expect(findRoomsWithNewDevices(added, before)).toEqual([undefined]);
  expect(findRoomsWithNewDevices(placed, added)).toEqual(['hall', 'attic']);
  const cached = toSections(list(['lamp', 'fan'], []), [camera('cams_asha_lake_gate', 'attic')]);
  expect(findRoomsWithNewDevices(placed, cached)).toEqual([]);
  expect(findRoomsWithNewDevices(added, placed)).toEqual([]);
});
