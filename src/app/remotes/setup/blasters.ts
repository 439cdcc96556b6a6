import { filterWithId } from '../../core/utils/record-ids';
import { RoomsDeviceList, UserDevice } from '../../core/model/device';

/** Devices under the name of their room; one group, without a room, holds all others. */
export interface DeviceGroup {
  room_id?: string;
  room_name?: string;
  devices: UserDevice[];
}

/** A home's devices by room, and in one more group those without. */
export const groupDevicesByRoom = ({
  rooms,
  other_devices,
}: Partial<RoomsDeviceList>): DeviceGroup[] => [
  ...(rooms ?? []).map((room) => ({ ...room, devices: filterWithId(room.devices, '_id') })),
  { devices: other_devices ?? [] },
];

const isBlaster = ({ device_info }: UserDevice) =>
  Number(device_info?.sensors_capability?.IR) === 1;

/** The infrared blasters to choose from: first those of the room, then all others of the home. */
export function listBlasters(
  preferredRoom: string | undefined,
  groups: DeviceGroup[],
): DeviceGroup[] {
  const blasterGroups = groups.map((group) => ({
    ...group,
    devices: group.devices.filter(isBlaster),
  }));
  const inPreferredRoom = blasterGroups.filter(
    ({ room_id }) => room_id && room_id === preferredRoom,
  );
  const withoutRoom = blasterGroups.filter(({ room_id }) => !room_id);
  const inOtherRooms = blasterGroups.filter(({ room_id }) => room_id && room_id !== preferredRoom);
  const others = [...withoutRoom, ...inOtherRooms].flatMap(({ devices }) => devices);
  return [...inPreferredRoom, { devices: others }].filter(({ devices }) => devices.length > 0);
}
