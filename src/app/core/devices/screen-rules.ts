import { AppConstants } from '../brand/app-constants';
import { ListedDevice } from './listed-device';
import { hasSensors } from './sensors';

/** How the screens with devices differ. */
export interface ScreenRules {
  /** Where the screen requests the state of a device; `isOffline` when the phone has no internet. */
  refreshVia: (device: ListedDevice, isOffline: boolean) => { broker?: boolean; lan?: boolean };
  /** Requests no state of devices that are online already. */
  skipIfOnline?: boolean;
  /** Offers a text message for unreachable devices with a SIM card. */
  offersSms?: boolean;
  /** Shows the new state when the cloud has accepted the command, not only after the device's report. */
  updateOnCloudOk?: boolean;
  /** The switch stops being busy when the cloud has accepted the command. */
  endBusyOnCloudOk?: boolean;
}

const { CURTAINS, THERMOSTATS, DOOR_SENSORS } = AppConstants;
const { WIFI } = AppConstants.WUBO_DEVICE_CONNECTIVITY_TYPES;

const isDoorSensor = ({ dev_type = '', device_Type }: ListedDevice['info']) =>
  (device_Type?.identifier ?? dev_type) in DOOR_SENSORS;

/** Of all devices whose tile shows a state. */
function refreshInRoom({ info, switches }: ListedDevice) {
  const { identifier = '', sensors_capability } = info.device_Type ?? {};
  const lan = switches.length > 0 || identifier in CURTAINS;
  const broker = identifier in THERMOSTATS || isDoorSensor(info);
  return { lan, broker: lan || broker || hasSensors(sensors_capability) };
}

export const screenRules = {
  dashboard: {
    refreshVia: ({ info }) => ({ broker: info.connectivity_type === WIFI }),
    updateOnCloudOk: true,
    endBusyOnCloudOk: true,
  },
  rooms: {
    // The cloud's list tells how many switches of a room are on.
    refreshVia: (device, isOffline) => (device.room && !isOffline ? {} : refreshInRoom(device)),
    skipIfOnline: true,
    updateOnCloudOk: true,
  },
  room: {
    refreshVia: refreshInRoom,
    offersSms: true,
  },
  // Only whether a blaster is online matters here.
  remotes: {
    refreshVia: () => ({ broker: true, lan: true }),
    skipIfOnline: true,
  },
  groups: {
    // The page itself requests the state of the devices in the opened group.
    refreshVia: () => ({}),
  },
} satisfies Record<string, ScreenRules>;
