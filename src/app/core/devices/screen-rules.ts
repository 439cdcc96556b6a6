import { AppConstants } from '../brand/app-constants';
import { KnownDevice } from './known-device';
import { sensesSomething } from './sensors';

/** In what the screens that command devices differ. */
export interface ScreenRules {
  /** By which roads the screen asks a device how it is. */
  asks: (device: KnownDevice) => { broker?: boolean; lan?: boolean };
  /** A device that is present is not asked again. */
  trustsPresence?: boolean;
  /** When no road leads to a device with a telephone, the user may send it a text message. */
  offersSms?: boolean;
  /** The tile shows the commanded state when the cloud agreed, not only when the device reports. */
  believesCloud?: boolean;
  /** The tile is free again when the cloud agreed. */
  freesOnAgreement?: boolean;
}

const { CURTAINS, THERMOSTATS, DOOR_SENSORS } = AppConstants;
const { WIFI } = AppConstants.WUBO_DEVICE_CONNECTIVITY_TYPES;

const isDoorSensor = ({ dev_type = '', device_Type }: KnownDevice['info']) =>
  (device_Type?.identifier ?? dev_type) in DOOR_SENSORS;

export const screenRules = {
  dashboard: {
    asks: ({ info }) => ({ broker: info.connectivity_type === WIFI }),
    believesCloud: true,
    freesOnAgreement: true,
  },
  rooms: {
    asks({ room, switches, info }) {
      const asked = !room && switches.length > 0;
      return { broker: asked || (!room && isDoorSensor(info)), lan: asked };
    },
    trustsPresence: true,
    believesCloud: true,
  },
  room: {
    asks({ info, switches }) {
      const { identifier = '', sensors_capability } = info.device_Type ?? {};
      const lan = switches.length > 0 || identifier in CURTAINS;
      const broker = identifier in THERMOSTATS || isDoorSensor(info);
      return { lan, broker: lan || broker || sensesSomething(sensors_capability) };
    },
    offersSms: true,
  },
  // They send keys alone: a blaster is either there or not.
  remotes: {
    asks: () => ({ broker: true, lan: true }),
    trustsPresence: true,
  },
  groups: {
    // Only those of the group that is opened are asked.
    asks: () => ({}),
  },
} satisfies Record<string, ScreenRules>;
