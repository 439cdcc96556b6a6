import { AppConstants } from '../brand/app-constants';
import { ListedDevice } from './listed-device';
import { hasSensors } from './sensors';

/** In what the screens that command devices differ. */
export interface ScreenRules {
  /** By which roads the screen asks a device how it is. */
  refreshVia: (device: ListedDevice) => { broker?: boolean; lan?: boolean };
  /** A device that is present is not asked again. */
  skipIfOnline?: boolean;
  /** When no road leads to a device with a telephone, the user may send it a text message. */
  offersSms?: boolean;
  /** The tile shows the commanded state when the cloud agreed, not only when the device reports. */
  updateOnCloudOk?: boolean;
  /** The tile is free again when the cloud agreed. */
  endBusyOnCloudOk?: boolean;
}

const { CURTAINS, THERMOSTATS, DOOR_SENSORS } = AppConstants;
const { WIFI } = AppConstants.WUBO_DEVICE_CONNECTIVITY_TYPES;

const isDoorSensor = ({ dev_type = '', device_Type }: ListedDevice['info']) =>
  (device_Type?.identifier ?? dev_type) in DOOR_SENSORS;

export const screenRules = {
  dashboard: {
    refreshVia: ({ info }) => ({ broker: info.connectivity_type === WIFI }),
    updateOnCloudOk: true,
    endBusyOnCloudOk: true,
  },
  rooms: {
    refreshVia({ room, switches, info }) {
      const asked = !room && switches.length > 0;
      return { broker: asked || (!room && isDoorSensor(info)), lan: asked };
    },
    skipIfOnline: true,
    updateOnCloudOk: true,
  },
  room: {
    refreshVia({ info, switches }) {
      const { identifier = '', sensors_capability } = info.device_Type ?? {};
      const lan = switches.length > 0 || identifier in CURTAINS;
      const broker = identifier in THERMOSTATS || isDoorSensor(info);
      return { lan, broker: lan || broker || hasSensors(sensors_capability) };
    },
    offersSms: true,
  },
  // They send keys alone: a blaster is either there or not.
  remotes: {
    refreshVia: () => ({ broker: true, lan: true }),
    skipIfOnline: true,
  },
  groups: {
    // Only those of the group that is opened are asked.
    refreshVia: () => ({}),
  },
} satisfies Record<string, ScreenRules>;
