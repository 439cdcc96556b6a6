import { filterWithId } from '../../core/utils/record-ids';
import { RoomsDeviceList, UserDevice } from '../../core/model/device';

/** Devices of one room, or without `room_id` those of none or of several others. */
export interface DeviceGroup {
  room_id?: string;
  room_name?: string;
  devices: UserDevice[];
}

/** Groups a home's devices by room; the last group has those without one. */
export const groupDevicesByRoom = ({
  rooms,
  other_devices,
}: Partial<RoomsDeviceList>): DeviceGroup[] => [
  ...(rooms ?? []).map((room) => ({ ...room, devices: filterWithId(room.devices, '_id') })),
  { devices: other_devices ?? [] },
];

const isBlaster = ({ device_info }: UserDevice) =>
  Number(device_info?.sensors_capability?.IR) === 1;

/** Lists the infrared blasters: those of the preferred room first, then all others in one group. */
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
