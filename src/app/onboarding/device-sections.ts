import { Camera } from '../core/model/camera';
import { RoomsDeviceList, UserDevice } from '../core/model/device';
import { cameraId } from '../core/utils/record-ids';

/** The devices and cameras of a room, or those without a room. */
export interface DeviceSection {
  room_id: string | undefined;
  room_name: string | undefined;
  devices: UserDevice[];
  cameras: Camera[];
}

/** Rooms in the cloud's order, then rooms with cameras only, then what has no room. */
export function toSections({ rooms, other_devices }: RoomsDeviceList, cameras: Camera[]) {
  const sections = new Map<string | undefined, DeviceSection>();
  const add = (room_id: string | undefined, room_name?: string, devices: UserDevice[] = []) =>
    sections.set(room_id, { room_id, room_name, devices, cameras: [] });
  for (const { room_id, room_name, devices } of rooms) add(room_id, room_name, devices);
  for (const { room_id: room } of cameras)
    if (room && !sections.has(room._id)) add(room._id, room.name);
  if (other_devices.length || cameras.some(({ room_id }) => !room_id))
    add(undefined, undefined, other_devices);
  for (const camera of cameras) sections.get(camera.room_id?._id)?.cameras.push(camera);
  return [...sections.values()];
}

/** The ids of cameras differ in the cache. */
const idsIn = ({ devices, cameras }: DeviceSection) => [
  ...devices.map(({ _id }) => _id),
  ...cameras.map(cameraId),
];

/** Ids of rooms with new devices or cameras. Some are listed without a room first. */
export function findRoomsWithNewDevices(sections: DeviceSection[], before: DeviceSection[]) {
  const idsInRooms = new Set(before.filter(({ room_id }) => room_id).flatMap(idsIn));
  const allIds = new Set(before.flatMap(idsIn));
  return sections
    .filter((section) => {
      const knownIds = section.room_id ? idsInRooms : allIds;
      return idsIn(section).some((id) => !knownIds.has(id));
    })
    .map(({ room_id }) => room_id);
}
