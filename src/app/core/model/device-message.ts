/** State of a colour light. Fields may be missing or invalid. */
export interface LightReport {
  /** Colour. */
  c?: unknown;
  /** Set when the light is white. */
  wc?: unknown;
  /** Set while a pattern is playing; `pId` is its id. */
  p?: unknown;
  pId?: unknown;
  /** Brightness from 0 to 255. */
  b?: unknown;
}

/** The merged reports of a device, in the device's own format. */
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
  /** 1: online; 2: offline; 3: reports although its status topic says offline. */
  status?: number | undefined;
  /** Time of the last report by `performance.now()`, as the phone's clock can be changed. */
  receivedMs?: number | undefined;
  ev?: undefined;
}

export interface DeviceEventMessage {
  device_id: string;
  /** `cs` is the secret that a device sends to prove its identity. */
  ev: { name: string; val: string; cs?: string };
  status?: number | undefined;
}

/** A message to the signed-in user, as received. */
export interface UserMessage {
  ev?: string;
  ticket_id?: string;
  device_id?: undefined;
  [field: string]: unknown;
}

export type DeviceMessage = DeviceStateMessage | DeviceEventMessage | UserMessage;
