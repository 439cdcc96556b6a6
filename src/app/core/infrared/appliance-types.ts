/** The cloud's names of the types with their own screens. */
export const setTopBoxType = 'Set Top Box';
export const airConditionerType = 'Air Conditioner';
export const televisionType = 'TV';

const names: Record<string, string | undefined> = {
  [setTopBoxType]: 'RemoteType.setTopBox',
  [airConditionerType]: 'RemoteType.airConditioner',
  [televisionType]: 'RemoteType.tv',
  Projector: 'RemoteType.projector',
  'Media Streamer': 'RemoteType.mediaStreamer',
  'AV Receiver': 'RemoteType.avReceiver',
  'Disc Player': 'RemoteType.discPlayer',
  'Home Automation': 'RemoteType.homeAutomation',
  Fan: 'RemoteType.fan',
};

/** The dictionary key for an appliance type, or the cloud's own name if there is none. */
export const applianceTypeName = (type = ''): string => names[type] ?? type;
