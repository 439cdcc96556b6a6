/** The appliances that have a remote, by the names under which the cloud knows them. */
export const REMOTE_TYPES = [
  { value: setTopBoxType, name: 'RemoteType.setTopBox', icon: 'Set-Top-Box' },
  { value: airConditionerType, name: 'RemoteType.airConditioner', icon: 'Air-Conditioner' },
  { value: 'TV', name: 'RemoteType.tv', icon: 'TV' },
  { value: 'Projector', name: 'RemoteType.projector', icon: 'Projector' },
  { value: 'Media Streamer', name: 'RemoteType.mediaStreamer', icon: 'Media-Streamer' },
  { value: 'AV Receiver', name: 'RemoteType.avReceiver', icon: 'AV-Receiver' },
  { value: 'Disc Player', name: 'RemoteType.discPlayer', icon: 'Disc-Player' },
  { value: 'Home Automation', name: 'RemoteType.homeAutomation', icon: 'Home-Automation' },
  { value: 'Fan', name: 'RemoteType.fan', icon: 'Ceiling-Fans' },
];
import { airConditionerType, setTopBoxType } from '../../core/infrared/appliance-types';
