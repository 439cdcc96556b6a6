import { DeviceType } from './device-type';

/**
 * The cloud's information on a device. `wd_id` and `device_id` are its own id, not that of a
 * record.
 */
export interface DeviceInfo {
  device_id: string;
  /** The dongle's id for locks. */
  device_id2?: string;
  device_name?: string;
  /** Record id of the `UserDevice`. Only in the information that comes with a room's switches. */
  UDid?: string;
  dev_type?: string;
  connectivity_type?: number;
  /** One of `THIRD_PARTY_DEVICE_TYPES`. */
  third_party_device_type?: number;
  /** Host name on the LAN. */
  wifi_local_name?: string;
  apikey?: string;
  /** Key for signing requests on the LAN. */
  apiSecret?: string;
  /** Key for decrypting the device's reports. */
  encryptKey?: string;
  phone_number?: string;
  device_pin?: string;
  health?: number;
  reports_power?: boolean;
  /** Whether sensors can be plugged in. */
  can_have_sensors?: boolean;
  /** Whether the device has to be told which sensor is in each slot. */
  can_have_modular_sensors?: boolean;
  subscription_topic?: string;
  publish_topic?: string;
  sensors_capability?: Record<string, boolean>;
  device_Type?: Partial<Omit<DeviceType, 'identifier'>> & {
    identifier: string;
    switch_attribute_struct?: LightChannels[];
    sensors_capability?: Record<string, boolean>;
  };
  device_config?: { crps?: number | string };
}

export type SwitchType = 'toggle' | 'regulator' | 'dual' | 'color';

/** One output of a device. */
export interface SwitchAppliance {
  _id: string;
  name?: string;
  /** Counted from 1, while the relays in reports are counted from 0. */
  switch_no: number;
  switch_index?: number;
  switch_type: SwitchType;
  appliance_type?: string;
  UDid: string;
  device_id?: string;
  current_status?: number;
  current_dimm?: number;
  dimming_steps?: number;
  /** Running time today: hours, minutes and percentage of the day. */
  runn_hr?: [number, number, number];
  active_wattage?: number | string;
  is_configured?: boolean;
  show_in_app?: boolean;
  autooff_status?: boolean;
  autooff_time?: number;
  display_color?: number;
  sboard_id?: string;
  current_color?: unknown;
  /** The channels of a colour light. */
  switch_attribute_struct?: LightChannels;
  moods?: Mood[];
  /** Pairs of a colour and its duration in milliseconds, separated by commas. */
  patterns?: { _id?: string | undefined; name: string; pattern: string }[];
}

/** The cloud uses two spellings for the white channel. */
export interface LightChannels {
  rgb_channel?: boolean;
  white_channel?: boolean;
  white_chanel?: boolean;
  www_channel?: boolean;
}

/** A named colour, "#rrggbb". */
export interface Mood {
  name: string;
  color: string;
}

/** Outputs of one kind that are controlled together. */
export interface GroupControl {
  _id: string;
  name: string;
  group_type: 'toggle' | 'color' | 'regulator';
  /** Record id of the device and id of the output. */
  devices: { ud_id: string; switch_appliance: string }[];
  home_id: string;
  moods?: Mood[];
}

/**
 * An output that can be added to a group. It is listed once for each kind of group that it fits.
 */
export interface GroupSwitch extends SwitchAppliance {
  group_type: GroupControl['group_type'];
  /** Record id of the device. */
  ud_id: string;
  room?: { room_id: string; room_name: string };
}

export interface UserDevice {
  _id: string;
  wd_id: string;
  wubo_device_id?: string;
  device_name: string;
  device_type?: string;
  /** Index in the `display_colors` of `AppMeta`. */
  display_color?: number;
  room_id?: { _id: string; name: string } | null;
  /** An update that waits for the user's approval. */
  firmware_update?: { target?: { version?: string } };
  switch_appliances?: SwitchAppliance[];
  device_info?: DeviceInfo;
  /** Public IP address, which is also that of the home. */
  p_ip?: string;
  /** Ids on the camera vendor's platform. */
  meta?: { ty_dev_id?: string; ty_home_id?: string };
  notif?: NotifSetting[];
  /** As last known to the cloud. */
  is_online?: boolean;
}

/**
 * Whether (`a`) the user is notified of an event: a door was opened (`v` 0) or closed (1), or a
 * battery is low.
 */
export interface NotifSetting {
  k: string;
  v?: number | string;
  a: boolean;
}

/** A home's devices grouped by room. */
export interface RoomsDeviceList {
  rooms: { room_id: string; room_name: string; count?: number; devices: UserDevice[] }[];
  other_devices: UserDevice[];
}

/** A room's switches and their devices, by `wd_id`. */
export interface RoomSwitches {
  switchAppliances: SwitchAppliance[];
  devicesInfo: Record<string, DeviceInfo>;
  power_flag?: boolean;
}

export interface RoomDevice extends DeviceInfo {
  activeAppliances?: number;
  switch_appliances?: SwitchAppliance[];
}

export interface RoomSummary {
  room_id: string;
  room_name: string;
  room_index?: number;
  display_color?: number;
  activeAppliances: number;
  totalAppliances: number;
  is_away?: boolean;
  device_info: (RoomDevice | null)[];
}

export interface OtherDevice extends Omit<UserDevice, 'device_info'> {
  device_info?: DeviceInfo | DeviceInfo[];
}

/** The reply is a list with a single element. */
export type HomeRoomsReply = { rooms?: RoomSummary[]; other_devices?: OtherDevice[] }[];

export interface EnergyPoint {
  _id: number;
  avg_energy: number;
}
