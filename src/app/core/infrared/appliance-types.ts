/** How the cloud calls the kinds of appliances that have screens of their own. */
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

/** What a kind of appliance is called on the screen: a text of the dictionary, or else the cloud's word. */
export const applianceTypeName = (type = ''): string => names[type] ?? type;
