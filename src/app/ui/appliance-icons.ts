/** CSS class of each appliance type's icon; "def-app-icon" is the default one. */
export const applianceIcons: Record<string, string | undefined> = {
  Chimney: 'def-app-icon',
  'Wifi Router': 'flaticon-Wifi-Router',
  TV: 'flaticon-TV',
  Toaster: 'flaticon-Toaster',
  'Streaming Devices': 'flaticon-Media-Streamer',
  'Setup Box': 'flaticon-Set-Top-Box',
  'Water Pump': 'def-app-icon',
  'Vacuum Cleaner': 'flaticon-Vacuum-Cleaner',
  'Table Fans': 'flaticon-Table-Fan',
  'Rice Cooker': 'flaticon-Rice-Cooker',
  Refrigerator: 'flaticon-Refrigerator',
  'Cordless Phone': 'flaticon-Cordless-Phone',
  'Game Console': 'flaticon-Game-Console',
  'Air Conditioner': 'flaticon-Air-Conditioner',
  'Iron Box': 'flaticon-Iron-Box',
  Coolers: 'flaticon-Coolers',
  Computer: 'flaticon-Computer',
  'Ceiling Fans': 'flaticon-Ceiling-Fans',
  'Air Frier': 'def-app-icon',
  'Mobile Phone': 'flaticon-Mobile-Phone',
  'Audio System': 'flaticon-Audio-System',
  Lights: 'flaticon-Lights',
  'Hair Dryer': 'flaticon-Hair-Dryer',
  'Coffee Maker': 'flaticon-Coffee-Maker',
  DVR: 'flaticon-DVR',
  Grinder: 'flaticon-Grinder',
  Oven: 'flaticon-Oven',
  'Induction Stove': 'flaticon-Induction-Stove',
  'Washing Machine': 'flaticon-Washing-Machine',
  Monitor: 'flaticon-Monitor',
  'Water Purifier': 'flaticon-Water-Purifier',
  Kettle: 'flaticon-Kettle',
  'Mosquito Repellant': 'flaticon-Mosquito-Repellant',
  Geysers: 'flaticon-Geysers',
  Printer: 'flaticon-Printer',
};

/**
 * A type that is missing or not in the table gets the default icon. The match is exact, including
 * case, spaces and plural: 'Table Fans' gives 'flaticon-Table-Fan', while 'Table Fan' gives
 * 'def-app-icon'. Classes cannot be worked out from the type, as 'Streaming Devices' with
 * 'flaticon-Media-Streamer' shows, so a new type needs its own entry above. The function for
 * remotes below does not use the table: apart from 'Fan' it builds the class from the name,
 * turning 'Air Conditioner' into 'flaticon-Air-Conditioner'.
 */
export const applianceIconClass = (type?: string): string =>
  applianceIcons[type ?? ''] ?? 'def-app-icon';

/** CSS class for an appliance with an infrared remote, whose types the cloud names differently. */
export const remoteIconClass = (type?: string | null): string =>
  type === 'Fan' ? 'flaticon-Ceiling-Fans' : `flaticon-${String(type).replaceAll(/\s/g, '-')}`;
