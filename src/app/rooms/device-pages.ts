import { AppConstants } from '../core/brand/app-constants';
import { OtherDevice } from '../core/model/device';
import { deviceTypeOf } from '../core/utils/devices';

const { MOTORS, LOCKS, DOOR_SENSORS, TY_SMART_CAM } = AppConstants;
/** Device types with a page of their own; for all others their switches are shown. */
const deviceTypes = { motor: MOTORS, lock: LOCKS, doorSensor: DOOR_SENSORS, camera: TY_SMART_CAM };
export type DevicePage = keyof typeof deviceTypes;

export const devicePageOf = (device: OtherDevice): DevicePage | undefined =>
  (Object.keys(deviceTypes) as DevicePage[]).find(
    (page) => deviceTypeOf(device) in deviceTypes[page],
  );
