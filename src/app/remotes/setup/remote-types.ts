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

/** The types of appliances that can have a remote; `value` is the cloud's name. */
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
