import { createHash } from 'node:crypto';
import { getFactoryState, getDeviceType } from './devices/device-types.ts';
import type { Codeset } from './tables/infrared.ts';

/** Everything there is outside the application. Fields are named as on the wire; links between records are ids. */
export interface World {
  meta: AppMeta;
  users: User[];
  codes: OneTimeCode[];
  homes: Home[];
  join_requests: JoinRequest[];
  rooms: Room[];
  devices: Device[];
  ir_appliances: IrAppliance[];
  /** What stands in the rooms and listens to infrared, whether or not the application knows of it. */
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
  /** Fingerprints, passcodes and key cards of locks, as the outside lock platform's cloud lists them. */
  credentials: StoredRecord[];
  guide: { channel_meta_version: number; providers: Provider[] };
  favourites: Favourite[];
  reminders: Reminder[];
  recordings: StoredRecord[];
  notifications: Notification[];
  tickets: Ticket[];
  /** What the application hands in for people or statistics, by the path that it was sent to. */
  submissions: Submission[];
}

/** A record that the cloud keeps as it was sent; the fields named in its kinds are those that the platform itself reads. */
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
  gender: string;
  country: string;
  timezone: string;
  default_home: string;
  default_appliances: Record<string, string>;
  loginType: 'password' | 'google';
  is_demo: 0 | 1;
  show_notifications: boolean;
  notification_pref: string[];
  /** The phones that get this user's push messages. */
  notification_ids: string[];
  /** The server auth code that Google hands this person's phone. */
  google_code?: string;
  google_linked?: boolean;
  /** Homes whose primary user lets this user in right after the next sign-in, so that the token does not know them. */
  invited_to?: string[];
}

/** A code sent by e-mail and SMS, until it is used; `details` are those of a registration. */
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

/** What a device says of itself, in the words of its own messages. */
export interface DeviceState {
  switch?: { relays: number[]; dimmer?: number; dimmers?: number[] };
  color?: { c: string; b: number; wc: number; p: number; pId?: string };
  power?: { power: number };
  sns?: Record<string, { v: string }[]>;
  curt?: { pos: number };
  tmst?: { p: number; t: number; rt: number; m: number; f: number };
  lock?: { locked: boolean };
  /** How a pump is: 1 off, 2 normal, 3 overload, 4 dry run. */
  HS?: number;
  /** How well its telephone is connected, and whether it has mains power. */
  NW?: number;
  AP?: number;
}

/** A credential as a lock itself knows it; from 0 to 0 it is always valid. */
export interface LockCredential {
  kind: 'fingerprint' | 'passcode' | 'card';
  number: string;
  start: number;
  end: number;
}

/** What a door lock has in itself, whatever the cloud believes of it. */
export interface LockMemory {
  /** In per cent. */
  battery: number;
  /** After how many seconds it locks itself again; 0 for never. */
  auto_lock: number;
  /** By how much its clock is wrong. */
  clock_ahead_ms: number;
  makes_sounds: boolean;
  /** Whether it opens for a gateway. */
  remote_unlock: boolean;
  /** When it stays open: minutes of the day, 0 and 0 for all of it, and days from Monday, 1, to Sunday, 7. */
  passage: { start: number; end: number; weekDays: number[] } | null;
  /** What opens it for the SDK of its platform; a new lock has none. */
  lockData: string;
  credentials: LockCredential[];
  log: { recordType: number; operateDate: number }[];
  /** With the phone that is connected; the key is there once both have made their part of it. */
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
 * - "refuses": it says no;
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
  /** Only devices that encrypt what they report have one. */
  encryptKey?: string;
  /** The secret by which a device proves that someone has it in hand. */
  cs: string;
  device_pin?: string;
  /** It has no network: it is new or was reset, and waits on its own access point for someone to configure it. */
  access_point: boolean;
  /**
   * How it takes its settings: it joins within 15 s, after two minutes or never; it refuses them; or it
   * finds no network when it looks for the first time.
   */
  setup: 'soon' | 'late' | 'never' | 'refuses' | 'blind';
  wifi_hot_name: string;
  wifi_local_name: string;
  /** "127.0.0.1:PORT" unless the platform is opened to other machines; null when the device is not on the home network at all. */
  address: string | null;
  phone_number?: string;
  /** The numbers whose text messages it obeys. */
  sms_users?: string[];
  version: string;
  firmware_update?: { target: { version: string } };
  /** The received signal in dBm. */
  rssi: number;
  started: number;
  registered: number;
  /** The record of the dongle that a lock is paired with. */
  paired_ud?: string | null;
  /** The keys that a lock and its dongles share, by the other one's id. */
  offline_keys?: Record<string, string>;
  inside?: LockMemory;
  lock_trouble?: LockTrouble;
  /** What the outside lock platform's cloud was told of a lock. */
  lock_record?: { lockData: string; passage?: object; [more: string]: unknown };
  meta?: Record<string, unknown>;
  device_config: Record<string, unknown>;
  features: Record<string, { supported: boolean; data: Record<string, unknown> }>;
  notif: { k: string; v?: number; a: boolean }[];
  switch_appliances: SwitchAppliance[];
  /** "K" and the colour temperature that a light was given last, as long as it shows that. */
  kelvin?: string;
  state: DeviceState;
  /** Joules used, by the hour (or, for earlier days, the day) that began at `from`; counted up to `metered`. */
  energy: { from: number; joules: number }[];
  metered: number;
  /** How hard its pump works: 1 as usual. */
  load?: number;
  /** What its sensors said, the latest last. */
  readings: { at: number; sensor: string; value: number }[];
  /** The device's two roads, each on or off by itself. */
  broker: boolean;
  lan: boolean | 'hang';
  /** Whether a phone beside it can reach it by Bluetooth; it hangs for one that is out of reach. */
  bluetooth: boolean | 'hang';
  /** The phone that is connected with it by Bluetooth, the name by which that phone knows it, and how many bytes fit into a packet. */
  link?: { phone: string; id: string; packet?: number };
  /** How it proves itself after a broadcast: as it should, with a wrong hash, or never. */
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

/** A television, an air conditioner ... as it is: what its own remote would have made of it. */
export interface IrUnit {
  room: string;
  /** What it understands. */
  codeset: string;
  state: Record<string, unknown>;
  /** The last code, and the digits of a channel. */
  heard?: unknown;
  typed?: { digits: string; at: number };
}

/** A scene, or with `scheduleSceneName` a routine. */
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

/** One timed action of an appliance; hours and minutes may be texts of two digits. */
export interface Schedule extends SceneAction {
  _id: string;
  homeId: string;
  days: number[];
  isRepeat: boolean;
  isActive: boolean;
  /** The user has called off the next run. */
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

/** One thing that a workflow does; `type` decides which fields there are. */
export interface WorkflowAction {
  type: string;
  /** The record of the device that does it. */
  device?: string;
  room_id?: string | null;
  switch_appliance?: string;
  switch_no?: number | string;
  /** 0 and 1, or a level from 20 to 99. */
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

/** What schedules, routines and workflows did; `of` is the id of any of them. */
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

/** A television provider; it numbers its channels from `first_number` on. */
export interface Provider {
  id: string;
  name: string;
  country: string;
  city: string;
  channel_map_version: number;
  first_number: number;
}

/** Keys that stay the same from start to start, so that a signed-in phone outlives a restart of the platform. */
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

/** An output as it is written down for a new device. */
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
          // One dimmer is reported as a value, several as a list.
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

/** A device as it comes out of its box: of no home, without a network. */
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
