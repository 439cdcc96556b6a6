import { AppConstants } from '../brand/app-constants';
import { OtherDevice, RoomsDeviceList, UserDevice } from '../model/device';
import { filterWithId } from './record-ids';

/** The rooms with something to switch, followed by the devices without a room. */
export function getSwitchesListFromRoomFormat({ rooms, other_devices }: RoomsDeviceList) {
  const switched = ({ switch_appliances, device_type }: UserDevice) =>
    !!switch_appliances?.length || (device_type ?? '') in AppConstants.CURTAINS;
  const others: { room_id: string; room_name?: string; devices: UserDevice[] } = {
    room_id: 'others',
    devices: other_devices,
  };
  return [...filterWithId(rooms, 'room_id'), others]
    .map((room) => ({ ...room, devices: filterWithId(room.devices, '_id') }))
    .filter(({ devices }) => devices.some(switched));
}

/** The cloud sends one record, or a list with one. */
export const deviceInfoOf = ({ device_info }: OtherDevice) => [device_info ?? []].flat()[0];

export const deviceTypeOf = (device: OtherDevice) => {
  const { dev_type, device_Type } = deviceInfoOf(device) ?? {};
  return dev_type ?? device_Type?.identifier ?? device.device_type ?? '';
};

/** A device's name, or the name of its type if the user has not named it. */
export const deviceName = ({
  device_name,
  name,
  device_info,
  device_type = '',
}: OtherDevice & { name?: string }) =>
  device_name?.trim() ||
  name ||
  [device_info ?? []].flat()[0]?.device_Type?.alias_name ||
  device_type;

/** An output's name, or its device and number if the user has not named it. */
export const outputName = (name: string | undefined, device: string | undefined, no: number) =>
  name || `${device ?? ''} ${no}`.trim();

/** The text message that switches a device with a SIM card. */
export const getSmsMessage = (state: unknown) =>
  state === 0 || state === 1 ? `${AppConstants.SMS_TOGGLE_PREFIX} ${state}` : '';

export const deviceIDToMacID = (id?: string) =>
  id?.length === 12 ? id.toUpperCase().match(/../g)!.join(':') : '';

export const macIDToDeviceId = (mac: string) => mac.replaceAll(':', '').toLowerCase();
