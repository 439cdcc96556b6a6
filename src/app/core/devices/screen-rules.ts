import { AppConstants } from '../brand/app-constants';
import { DeviceMessage } from '../model/device-message';
import { KnownDevice } from './known-device';
import { sensesSomething } from './sensors';

/** In what the screens that command devices differ. */
export interface ScreenRules {
  /** Whether the broker hears a device after this message of it. */
  hears: (message: DeviceMessage, before: boolean, device: KnownDevice) => boolean;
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
  /** A command that failed on the home network is explained. */
  explainsFailure?: boolean;
}

const { CURTAINS, THERMOSTATS, DOOR_SENSORS } = AppConstants;
const { WIFI } = AppConstants.WUBO_DEVICE_CONNECTIVITY_TYPES;

/** A message that says nothing of its presence changes nothing. */
const saysSo: ScreenRules['hears'] = ({ status }, before) =>
  [1, 3].includes(Number(status)) || (before && ![0, 2, 4].includes(Number(status)));

export const screenRules = {
  dashboard: {
    hears: ({ status }) => Number(status) % 2 === 1,
    asks: ({ info }) => ({ broker: info.connectivity_type === WIFI }),
    believesCloud: true,
    freesOnAgreement: true,
  },
  rooms: {
    // Devices in rooms are only counted there.
    hears: ({ status }, _before, { room }) => !room || Number(status) % 2 === 1,
    asks({ room, switches }) {
      const asked = !room && switches.length > 0;
      return { broker: asked, lan: asked };
    },
    trustsPresence: true,
    believesCloud: true,
  },
  room: {
    hears: saysSo,
    asks({ info, switches }) {
      const { identifier = '', sensors_capability } = info.device_Type ?? {};
      const lan = switches.length > 0 || identifier in CURTAINS;
      const broker = identifier in THERMOSTATS || identifier in DOOR_SENSORS;
      return { lan, broker: lan || broker || sensesSomething(sensors_capability) };
    },
    offersSms: true,
    explainsFailure: true,
  },
  // They send keys alone: a blaster is either there or not.
  remotes: {
    hears: ({ status }) => [1, 3].includes(Number(status)),
    asks: () => ({ broker: true, lan: true }),
    trustsPresence: true,
  },
  groups: {
    hears: saysSo,
    // Only those of the group that is opened are asked.
    asks: () => ({}),
  },
} satisfies Record<string, ScreenRules>;
