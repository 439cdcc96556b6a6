/** What a colour light shows; any field may be missing, or of another type. */
export interface LightReport {
  /** Its colour. */
  c?: unknown;
  /** It shows white. */
  wc?: unknown;
  /** It plays a pattern, with this id. */
  p?: unknown;
  pId?: unknown;
  /** Its brightness, from 0 to 255. */
  b?: unknown;
}

/** What a device reported so far, merged; the fields are as the device sends them. */
export interface DeviceData {
  switch?: { relays?: (number | boolean)[]; dimmer?: number; dimmers?: number[] };
  color?: LightReport;
  power?: { power?: number } | number;
  sns?: Record<string, { v: number | string }[]>;
  curt?: { pos?: number };
  other?: Record<string, unknown>;
}

export interface DeviceStateMessage {
  device_id: string;
  data: DeviceData;
  /** 1: present; 2: absent; 3: heard although its presence says absent. */
  status?: number | undefined;
  /** When the data came, by `performance.now()`: people and networks set the phone's own clock. */
  receivedMs?: number | undefined;
  ev?: undefined;
}

export interface DeviceEventMessage {
  device_id: string;
  /** A device that proves itself also tells its secret, `cs`. */
  ev: { name: string; val: string; cs?: string };
  status?: number | undefined;
}

/** A message for the signed-in user, exactly as it came. */
export interface UserMessage {
  ev?: string;
  ticket_id?: string;
  device_id?: undefined;
  [field: string]: unknown;
}

export type DeviceMessage = DeviceStateMessage | DeviceEventMessage | UserMessage;
