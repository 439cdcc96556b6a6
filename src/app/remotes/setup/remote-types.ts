import {
  airConditionerType,
  setTopBoxType,
  televisionType,
  applianceTypeName,
} from '../../core/infrared/appliance-types';

const type = (value: string, icon: string, name = applianceTypeName(value)) => ({
  value,
  icon,
  name,
});

/** The appliances that have a remote, by the names under which the cloud knows them. */
export const REMOTE_TYPES = [
  type(setTopBoxType, 'Set-Top-Box'),
  type(airConditionerType, 'Air-Conditioner'),
  type(televisionType, 'TV'),
  type('Projector', 'Projector'),
  type('Media Streamer', 'Media-Streamer'),
  type('AV Receiver', 'AV-Receiver', 'RemoteType.soundBar'),
  type('Disc Player', 'Disc-Player'),
  type('Home Automation', 'Home-Automation'),
  type('Fan', 'Ceiling-Fans'),
];
