import { AppConstants } from '../core/brand/app-constants';
import { OtherDevice } from '../core/model/device';

const { MOTORS, LOCKS, DOOR_SENSORS, TY_SMART_CAM } = AppConstants;
/** Devices with screens of their own; all others show their switches. */
const kinds = { motor: MOTORS, lock: LOCKS, doorSensor: DOOR_SENSORS, camera: TY_SMART_CAM };
export type OwnScreenKind = keyof typeof kinds;

/** The cloud tells it in one record, or in a list with one. */
export const infoOf = ({ device_info }: OtherDevice) => [device_info ?? []].flat()[0];

export const typeOf = (device: OtherDevice) => {
  const { dev_type, device_Type } = infoOf(device) ?? {};
  return dev_type ?? device_Type?.identifier ?? device.device_type ?? '';
};

export const ownScreenOf = (device: OtherDevice): OwnScreenKind | undefined =>
  (Object.keys(kinds) as OwnScreenKind[]).find((kind) => typeOf(device) in kinds[kind]);
