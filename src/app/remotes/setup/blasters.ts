import { withId } from '../../core/utils/record-ids';
import { RoomsDeviceList, UserDevice } from '../../core/model/device';

/** Devices under the name of their room; one group, without a room, holds all others. */
export interface DeviceGroup {
  room_id?: string;
  room_name?: string;
  devices: UserDevice[];
}

/** A home's devices by room, and in one more group those without. */
export const groupsOf = ({ rooms, other_devices }: Partial<RoomsDeviceList>): DeviceGroup[] => [
  ...(rooms ?? []).map((room) => ({ ...room, devices: withId(room.devices, '_id') })),
  { devices: other_devices ?? [] },
];

const isBlaster = ({ device_info }: UserDevice) =>
  Number(device_info?.sensors_capability?.IR) === 1;

/** The infrared blasters to choose from: first those of the room, then all others of the home. */
export function blastersFor(room: string | undefined, groups: DeviceGroup[]): DeviceGroup[] {
  const found = groups.map((group) => ({ ...group, devices: group.devices.filter(isBlaster) }));
  const here = found.filter(({ room_id }) => room_id && room_id === room);
  const placeless = found.filter(({ room_id }) => !room_id);
  const elsewhere = found.filter(({ room_id }) => room_id && room_id !== room);
  const others = [...placeless, ...elsewhere].flatMap(({ devices }) => devices);
  return [...here, { devices: others }].filter(({ devices }) => devices.length > 0);
}
