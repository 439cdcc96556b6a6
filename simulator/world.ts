import { createHash } from 'node:crypto';
import { getFactoryState, getDeviceType } from './devices/device-types.ts';
import type { Codeset } from './tables/infrared.ts';

/**
 * Everything outside the application. Fields are named as in the cloud's API; records refer to each
 * other by id.
 */
export interface World {
  meta: AppMeta;
  users: User[];
  codes: OneTimeCode[];
  homes: Home[];
  join_requests: JoinRequest[];
  rooms: Room[];
  devices: Device[];
  ir_appliances: IrAppliance[];
  /** Appliances that receive infrared, whether or not the application has a remote for them. */
  ir_units: IrUnit[];
  custom_remotes: CustomRemote[];
  codesets: Codeset[];
  scenes: Scene[];
  scheduleScens: Scene[];
  schedules: Schedule[];
  workflow_groups: WorkflowGroup[];
  workflows: Workflow[];
  runs: AutomationRun[];
  group_controls: GroupControl[];
  shortcuts: Shortcut[];
  cameras: Camera[];
  /** Fingerprints, passcodes and key cards in the lock vendor's cloud. */
  credentials: StoredRecord[];
  guide: { channel_meta_version: number; providers: Provider[] };
  favourites: Favourite[];
  reminders: Reminder[];
  recordings: StoredRecord[];
  notifications: Notification[];
  tickets: Ticket[];
  /** Feedback, analytics and error reports, stored with their request path. */
  submissions: Submission[];
}

/** A record stored as it was sent. The types below add the fields that the simulator reads. */
export interface StoredRecord {
  _id: string;
  [field: string]: unknown;
}

export interface AppMeta {
  android_app_version: string;
  ios_app_version: string;
  update_mandate_android: number;
  update_mandate_ios: number;
  server_maintenance: number;
  meta_const: Record<string, unknown>;
  partner: Record<string, unknown>;
  display_colors: string[];
}

export interface User {
  _id: string;
  name: string;
  email: string;
  phone: string;
  password: string;
  /** How often it was changed, and the id of the token that asked for the last change. */
  password_change?: { count: number; jti?: string | undefined };
  gender: string;
  country: string;
  timezone: string;
  default_home: string;
  default_appliances: Record<string, string>;
  loginType: 'password' | 'google';
  is_demo: 0 | 1;
  show_notifications: boolean;
  notification_pref: string[];
  /** Push ids of the user's phones. */
  notification_ids: string[];
  /** The server auth code that Google sign-in returns for this user. */
  google_code?: string;
  google_linked?: boolean;
  /**
   * Homes that the user joins right after the next sign-in, so that the token does not include
   * them.
   */
  invited_to?: string[];
}

/** A one-time code sent by e-mail and SMS; `details` belong to a registration. */
export interface OneTimeCode {
  purpose: 'forgot_password' | 'request_registration' | 'account_link';
  email: string;
  otp: string;
  request_id: string;
  details?: Pick<User, 'name' | 'email' | 'phone' | 'password' | 'country' | 'timezone'>;
}

export interface Home {
  _id: string;
  name: string;
  display_name: string;
  lati?: string;
  longi?: string;
  prim_user: string;
  other_users: string[];
  wifi_details: { ssid: string; password: string }[];
  away_mode: boolean;
  mqttPassword: string;
}

export interface JoinRequest {
  _id: string;
  home: string;
  user: string;
  status: 'pending' | 'confirm' | 'deleted';
}

export interface Room {
  _id: string;
  home: string;
  name: string;
  room_type: string;
  room_index: number;
  is_away: boolean;
}

/** A device's state, named as in its reports. */
export interface DeviceState {
  switch?: { relays: number[]; dimmer?: number; dimmers?: number[] };
  color?: { c: string; b: number; wc: number; p: number; pId?: string };
  power?: { power: number };
  sns?: Record<string, { v: string }[]>;
  curt?: { pos: number };
  tmst?: { p: number; t: number; rt: number; m: number; f: number };
  lock?: { locked: boolean };
  /** Health of a pump: 1 off, 2 normal, 3 overload, 4 dry run. */
  HS?: number;
  /** Mobile signal strength (NW) and mains power (AP). */
  NW?: number;
  AP?: number;
}

/** A credential stored in the lock; 0 to 0 means no time limit. */
export interface LockCredential {
  kind: 'fingerprint' | 'passcode' | 'card';
  number: string;
  start: number;
  end: number;
}

/** The lock's own memory; the cloud's records may differ. */
export interface LockMemory {
  /** In percent. */
  battery: number;
  /** Seconds until it locks itself; 0 means never. */
  auto_lock: number;
  /** How far its clock is ahead. */
  clock_ahead_ms: number;
  makes_sounds: boolean;
  /** Whether a gateway may unlock it. */
  remote_unlock: boolean;
  /**
   * Passage mode: minutes of the day (0 to 0 means all day) and weekdays from 1, Monday, to 7,
   * Sunday.
   */
  passage: { start: number; end: number; weekDays: number[] } | null;
  /** The access data that the vendor's SDK needs; empty in a new lock. */
  lockData: string;
  credentials: LockCredential[];
  log: { recordType: number; operateDate: number }[];
  /** The Bluetooth session; it has a key once both sides have sent their part. */
  session?: { sid: number; key?: string };
}

/**
 * What a lock does instead of what it is told, until that is changed:
 * - "configuring": it is in configuration mode and lets nobody begin a session;
 * - "ends": it ends a session while that is being set up;
 * - "expires": it ends the session when a command comes;
 * - "drops": it drops the link half-way;
 * - "silent": it never answers a command;
 * - "mute": it obeys, but its link breaks before it has said so; questions it answers;
 * - "refuses": it says no; the SDK's questions it answers;
 * - a word such as "0x401": so fails what the SDK or a gateway asks; to others it says no.
 */
export type LockTrouble =
  | 'none'
  | 'configuring'
  | 'ends'
  | 'expires'
  | 'drops'
  | 'silent'
  | 'mute'
  | 'refuses'
  | `0x${string}`;

export interface Device {
  _id: string;
  wd_id: string;
  device_name: string;
  device_type: string;
  home: string;
  room: string | null;
  apikey: string;
  apiSecret: string;
  /** Only set for devices that encrypt their reports. */
  encryptKey?: string;
  /** The device's secret, which proves that somebody has the device at hand. */
  cs: string;
  device_pin?: string;
  /** The device is new or was reset and waits for its settings on its own access point. */
  access_point: boolean;
  /**
   * What happens after it receives its settings: it joins within 15 s, after two minutes or never,
   * or refuses them. "blind" finds no networks in its first scan.
   */
  setup: 'soon' | 'late' | 'never' | 'refuses' | 'blind';
  wifi_hot_name: string;
  wifi_local_name: string;
  /**
   * "127.0.0.1:PORT", or the machine's address if other machines have access; null for devices
   * without LAN.
   */
  address: string | null;
  phone_number?: string;
  /** Phone numbers whose SMS commands it accepts. */
  sms_users?: string[];
  version: string;
  firmware_update?: { target: { version: string } };
  /** Signal strength in dBm. */
  rssi: number;
  started: number;
  registered: number;
  /** The id of the dongle paired with the lock. */
  paired_ud?: string | null;
  /** Keys shared between a lock and its dongles, by the other device's id. */
  offline_keys?: Record<string, string>;
  inside?: LockMemory;
  lock_trouble?: LockTrouble;
  /** The lock vendor's record of a lock. */
  lock_record?: { lockData: string; passage?: object; [more: string]: unknown };
  meta?: Record<string, unknown>;
  device_config: Record<string, unknown>;
  features: Record<string, { supported: boolean; data: Record<string, unknown> }>;
  notif: { k: string; v?: number; a: boolean }[];
  switch_appliances: SwitchAppliance[];
  /** "K" and the colour temperature that was set last, while the light shows it. */
  kelvin?: string;
  state: DeviceState;
  /**
   * Energy per hour (per day for earlier days) from the time `from` on; counted up to `metered`.
   */
  energy: { from: number; joules: number }[];
  metered: number;
  /** The pump's load: 1 is normal. */
  load?: number;
  /** Sensor readings, the latest last. */
  readings: { at: number; sensor: string; value: number }[];
  /**
   * Whether it is reachable over the broker and over LAN; "hang" accepts requests but never
   * answers.
   */
  broker: boolean;
  lan: boolean | 'hang';
  /** Whether phones can reach it by Bluetooth; "hang" never answers. */
  bluetooth: boolean | 'hang';
  /**
   * The connected phone, the id that it uses for this device, and the negotiated packet size in
   * bytes.
   */
  link?: { phone: string; id: string; packet?: number };
  /** How it confirms a set-up by broadcast: with the right hash, a wrong one, or not at all. */
  confirms: 'rightly' | 'wrongly' | 'never';
}

export interface SwitchAppliance {
  _id: string;
  name: string;
  switch_no: number;
  switch_index: number;
  switch_type: string;
  appliance_type: string;
  dimming_steps?: number;
  active_wattage: number;
  is_configured: boolean;
  show_in_app: boolean;
  autooff_status: boolean;
  autooff_time: number;
  display_color: number;
  moods: unknown[];
  patterns: unknown[];
  history: { event_type: 0 | 1; timestamp: number; username: string }[];
}

export interface IrAppliance {
  _id: string;
  home: string;
  name: string;
  type: string;
  brand: string;
  room_id: string | null;
  paired_ud: string | null;
  remote_codeset: string | null;
  stb_provider_id?: string;
  paired_appliance?: { app_type: string; appliance: string };
  meta: { aliases?: Record<string, string> };
}

/** An appliance and its actual state, as its own remote would have set it. */
export interface IrUnit {
  room: string;
  /** The id of the remote that controls it. */
  codeset: string;
  state: Record<string, unknown>;
  /** The last received code and the digits typed so far. */
  heard?: unknown;
  typed?: { digits: string; at: number };
}

/** A scene; with `scheduleSceneName` a routine. */
export interface Scene extends StoredRecord {
  homeId: string;
  sceneName?: string;
  scheduleSceneName?: string;
  hour?: number;
  mins?: number;
  days?: number[];
  isActive: boolean;
  no_of_apps: number;
  actions: SceneAction[];
  user: { _id: string; name: string };
}

export interface SceneAction {
  UDid: string;
  device: string;
  actionType: string;
  act_type?: string;
  switch_no?: number | string | null;
  switch_state?: number | null;
  dimm_value?: number;
  curtain_action?: string;
  color_value?: string;
  brightness_value?: number;
  kelvin_value?: string;
  ir_appliance_id?: string;
  ir_action?: string;
  hour?: number;
  mins?: number;
  [more: string]: unknown;
}

/** One timed action; hours and minutes may be strings of two digits. */
export interface Schedule extends SceneAction {
  _id: string;
  homeId: string;
  days: number[];
  isRepeat: boolean;
  isActive: boolean;
  /** The next run is cancelled. */
  is_cancelled?: boolean;
}

export interface Shortcut {
  _id: string;
  user: string;
  home: string;
  type: 'switch' | 'scene' | 'remote';
  switch_appliance?: string;
  scene?: string;
  ir?: { ir_appliance: string; meta: { name: string; checked: boolean } };
}

export interface Notification {
  _id: string;
  user: string;
  type: string;
  seen: boolean;
  action_taken: boolean;
  display_time: number;
  data: {
    superType: string;
    notif_heading: string;
    notif_message: string;
    [more: string]: unknown;
  };
}

/** One action of a workflow; its fields depend on `type`. */
export interface WorkflowAction {
  type: string;
  /** The device's record id. */
  device?: string;
  room_id?: string | null;
  switch_appliance?: string;
  switch_no?: number | string;
  /** 0 or 1, or a dimmer level from 20 to 99. */
  switch_value?: number;
  ir_appliance?: string;
  ir_action?: string;
  ir_action_value?: number | null;
  curtain_action?: string;
  scene_id?: string;
  notification_heading?: string;
  notification_message?: string;
  [more: string]: unknown;
}

/** One run of a schedule, routine or workflow; `of` is its id. */
export type AutomationRun = StoredRecord & { of: string };
export type WorkflowGroup = StoredRecord & { home_id: string; room_id?: string | null };
export type Workflow = StoredRecord & {
  home_id: string;
  device_id: string;
  w_group: string;
  w_actions: WorkflowAction[];
};
export type GroupControl = StoredRecord & {
  home_id: string;
  devices: { ud_id: string; switch_appliance: string }[];
};
export type CustomRemote = StoredRecord & {
  buttons: { irapp: string; keys: { name: string }[] }[];
};
export type Camera = StoredRecord & {
  owner: string;
  room_id?: string | null;
  accessable_users: string[];
};
export type Reminder = StoredRecord & {
  user: string;
  upid: string;
  programid: string;
  starttime: number;
};
export type Submission = StoredRecord & {
  user: string;
  path: string;
  body: Record<string, unknown>;
};
export type Ticket = StoredRecord & {
  user: string;
  status: string;
  conversation: { message: string; from: 'wubo' | 'customer'; timestamp: number }[];
};

export interface Favourite {
  user: string;
  kind: 'channel' | 'program';
  id: string;
}

/** A TV provider; its channel numbers start at `first_number`. */
export interface Provider {
  id: string;
  name: string;
  country: string;
  city: string;
  channel_map_version: number;
  first_number: number;
}

/** Derives constant keys, so that signed-in phones survive a restart of the simulator. */
export const deriveSecret = (...parts: string[]) =>
  createHash('sha256').update(parts.join()).digest('hex');

export const newHome = (
  details: Pick<Home, '_id' | 'display_name' | 'prim_user'> & Partial<Home>,
): Home => ({
  name: details._id,
  other_users: [],
  wifi_details: [],
  away_mode: false,
  mqttPassword: deriveSecret('mqttPassword', details._id).slice(0, 24),
  ...details,
});

/** An output as the seed describes it. */
export type OutputDetails = Partial<SwitchAppliance> & { name: string; on?: boolean };

export function newDevice(
  details: Pick<Device, 'wd_id' | 'device_name' | 'device_type' | 'home' | 'room'> &
    Partial<Device>,
  outputs: OutputDetails[] = [],
): Device {
  const { switch_struct, on_wifi, on_broker, on_bluetooth } = getDeviceType(details.device_type);
  const { wd_id } = details;
  const switches = switch_struct.map((switch_type, index): SwitchAppliance => {
    const { on: _on, ...output } = outputs[index] ?? { name: '' };
    return {
      _id: `${wd_id}-${index + 1}`,
      switch_no: index + 1,
      switch_index: index,
      switch_type,
      appliance_type: '',
      active_wattage: 0,
      is_configured: output.name !== '',
      show_in_app: true,
      autooff_status: false,
      autooff_time: 0,
      display_color: index,
      moods: [],
      patterns: [],
      history: [],
      ...output,
    };
  });
  const dimmers = switches.filter((output) => output.switch_type === 'regulator').map(() => 60);
  const { state, ...more } = details;
  const factoryState = getFactoryState(details.device_type);
  return {
    _id: `ud-${wd_id}`,
    apikey: deriveSecret('apikey', wd_id).slice(0, 20),
    apiSecret: deriveSecret('apiSecret', wd_id).slice(0, 32),
    cs: deriveSecret('cs', wd_id).slice(0, 32),
    access_point: false,
    setup: 'soon',
    wifi_hot_name: `debrom-${wd_id}`,
    wifi_local_name: `debrom-${wd_id}.local`,
    address: null,
    version: '2.4.1',
    rssi: -58,
    started: 0,
    registered: 0,
    device_config: {},
    features: {},
    notif: [],
    ...factoryState,
    switch_appliances: switches,
    state: {
      ...(switches.length > 0 && {
        switch: {
          relays: switches.map((_, index) => (outputs[index]?.on ? 1 : 0)),
          // Devices report one dimmer as a value, several as a list.
          ...(dimmers.length === 1 && { dimmer: dimmers[0]! }),
          ...(dimmers.length > 1 && { dimmers }),
        },
      }),
      ...factoryState.state,
      ...state,
    },
    energy: [],
    metered: 0,
    readings: [],
    broker: on_broker,
    lan: on_wifi,
    bluetooth: on_bluetooth,
    confirms: 'rightly',
    ...more,
  };
}

/** A device in its factory state: without home and network. */
export const factoryNewDevice = ({
  wd_id,
  device_type,
  ...more
}: Pick<Device, 'wd_id' | 'device_type'> & Partial<Device>) =>
  newDevice({
    device_name: '',
    access_point: true,
    broker: false,
    ...more,
    wd_id,
    device_type,
    home: '',
    room: null,
  });
