import { devicesOfHome } from '../../core/devices/known-device';
import { withId } from '../../core/help/own-id';
import { DeviceInfo, RoomsDeviceList } from '../../core/model/device';
import { DeviceGroup } from '../setup/blasters';

/** A home's devices by room, and in one more group those without. */
export const groupsOf = ({ rooms, other_devices }: Partial<RoomsDeviceList>): DeviceGroup[] => [
  ...withId(rooms, 'room_id').map((room) => ({ ...room, devices: withId(room.devices, 'wd_id') })),
  { devices: withId(other_devices, 'wd_id') },
];

/** What is known of a home's devices, by their own ids. */
export const infosOf = (list: RoomsDeviceList): Record<string, DeviceInfo> =>
  Object.fromEntries(devicesOfHome(list).map(({ id, info }) => [id, info as DeviceInfo]));
