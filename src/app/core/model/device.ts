import { DeviceType } from './device-type';

/** What the cloud tells about a device of the platform; `wd_id` and `device_id` are the device's own id. */
export interface DeviceInfo {
  device_id: string;
  /** By which locks know a dongle. */
  device_id2?: string;
  device_name?: string;
  /** Record id of the `UserDevice`, in the information that comes with a room's switches. */
  UDid?: string;
  dev_type?: string;
  connectivity_type?: number;
  /** One of `THIRD_PARTY_DEVICE_TYPES`. */
  third_party_device_type?: number;
  /** The device's name on the home network. */
  wifi_local_name?: string;
  apikey?: string;
  /** Signs requests on the home network. */
  apiSecret?: string;
  /** Key of the device's encrypted reports. */
  encryptKey?: string;
  phone_number?: string;
  device_pin?: string;
  health?: number;
  reports_power?: boolean;
  /** Sensors can be plugged into it. */
  can_have_sensors?: boolean;
  /** Each of its slots must be told what was plugged in. */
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
  /** Counted from 1; relay k of a report belongs to switch k. */
  switch_no: number;
  switch_index?: number;
  switch_type: SwitchType;
  appliance_type?: string;
  UDid: string;
  device_id?: string;
  current_status?: number;
  current_dimm?: number;
  dimming_steps?: number;
  /** Hours, minutes and the share of the day in per cent. */
  runn_hr?: [number, number, number];
  active_wattage?: number | string;
  is_configured?: boolean;
  show_in_app?: boolean;
  autooff_status?: boolean;
  autooff_time?: number;
  display_color?: number;
  sboard_id?: string;
  current_color?: unknown;
  /** What a colour light can show. */
  switch_attribute_struct?: LightChannels;
  moods?: Mood[];
  /** Colours, each followed by its duration in milliseconds, in one text with commas. */
  patterns?: { _id?: string | undefined; name: string; pattern: string }[];
}

/** The cloud spells the white channel in two ways. */
export interface LightChannels {
  rgb_channel?: boolean;
  white_channel?: boolean;
  white_chanel?: boolean;
  www_channel?: boolean;
}

/** A named colour "#rrggbb". */
export interface Mood {
  name: string;
  color: string;
}

/** Outputs of one kind that are commanded together. */
export interface GroupControl {
  _id: string;
  name: string;
  group_type: 'toggle' | 'color' | 'regulator';
  /** Ids of the device's record and of the output. */
  devices: { ud_id: string; switch_appliance: string }[];
  home_id: string;
  moods?: Mood[];
}

/** An output as group control lists it, once for each kind of group that it can belong to. */
export interface GroupSwitch extends SwitchAppliance {
  group_type: GroupControl['group_type'];
  /** Id of the device's record. */
  ud_id: string;
  room?: { room_id: string; room_name: string };
}

export interface UserDevice {
  _id: string;
  wd_id: string;
  wubo_device_id?: string;
  device_name: string;
  device_type?: string;
  /** The place of its colour in the meta record's `display_colors`. */
  display_color?: number;
  room_id?: { _id: string; name: string } | null;
  /** Waits until somebody of the home approves it. */
  firmware_update?: { target?: { version?: string } };
  switch_appliances?: SwitchAppliance[];
  device_info?: DeviceInfo;
  /** From where it speaks to the cloud, which is where the home is found from outside. */
  p_ip?: string;
  /** How the camera platform knows it. */
  meta?: { ty_dev_id?: string; ty_home_id?: string };
  notif?: NotifSetting[];
}

/** Whether (`a`) the user is told of an event: a door opened (`v` 0) or closed (1), or its battery is low. */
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

/** A room's switches with what is known of their devices, by `wd_id`. */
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

/** The rooms tab's reply: a list whose first element holds everything. */
export type HomeRoomsReply = { rooms?: RoomSummary[]; other_devices?: OtherDevice[] }[];

export interface EnergyPoint {
  _id: number;
  avg_energy: number;
}
