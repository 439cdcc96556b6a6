import { AppConstants } from '../core/brand/app-constants';
import { OtherDevice } from '../core/model/device';

const { MOTORS, LOCKS, DOOR_SENSORS, TY_SMART_CAM } = AppConstants;
/** Device types with a page of their own; for all others their switches are shown. */
const deviceTypes = { motor: MOTORS, lock: LOCKS, doorSensor: DOOR_SENSORS, camera: TY_SMART_CAM };
export type DevicePage = keyof typeof deviceTypes;

/** The cloud sends one record, or a list with one. */
export const deviceInfoOf = ({ device_info }: OtherDevice) => [device_info ?? []].flat()[0];

export const deviceTypeOf = (device: OtherDevice) => {
  const { dev_type, device_Type } = deviceInfoOf(device) ?? {};
  return dev_type ?? device_Type?.identifier ?? device.device_type ?? '';
};

export const devicePageOf = (device: OtherDevice): DevicePage | undefined =>
  (Object.keys(deviceTypes) as DevicePage[]).find(
    (page) => deviceTypeOf(device) in deviceTypes[page],
  );
