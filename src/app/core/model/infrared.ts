import { DeviceInfo } from './device';

/** One key of a raw codeset. */
export interface IrKey {
  code: string;
  first_seq_len?: number | string;
  sec_seq_len?: number | string;
  len?: number;
}

/** What the keys of a remote send, by key name: a code, in raw codesets a record. */
export type IrKeys = Record<string, string | IrKey>;

/** The cloud's description of one model of remote control. */
export interface Codeset {
  _id: string;
  name?: string;
  /** The remote control itself, as its maker calls it. */
  model_name?: string;
  version?: number;
  /** 1: codes of a known protocol; 2: raw signals; 3: an air conditioner described by its limits. */
  type?: number;
  is_ac?: boolean;
  is_stb?: boolean;
  protocol?: number;
  proto_name?: string;
  len?: number;
  wave_gap?: number;
  freq?: number;
  rpt_cnt?: number;
  mask?: string | number;
  /** One record of keys; for air conditioners with codes one row for each state. */
  keys?: IrKeys[];
  constraints?: { min_temp: number; max_temp: number; modes: string[]; fan_speeds: string[] };
  ad_features?: Record<string, boolean>;
}

/** One key press for an infrared blaster, as the cloud takes it; the codeset decides which fields there are. */
export interface IrSignal {
  device?: string;
  userdevice?: string;
  ir_app?: string | undefined;
  mask?: string | number | undefined;
  type?: string | number;
  protocol?: number | undefined;
  code?: string;
  /** Codes separated by commas, or the key records of a channel's digits. */
  codes?: string | IrKey[] | undefined;
  len?: number | undefined;
  first_seq_len?: number | string;
  sec_seq_len?: number | string;
  freq?: number | undefined;
  rpt_cnt?: number | undefined;
  proto_name?: string | undefined;
  wave_gap?: number | undefined;
  /** The button of an air conditioner's remote, and the state that it leads to. */
  func?: string;
  codeset?: string;
  is_ac?: true;
  temp_set?: number;
  fan_set?: string;
  power_set?: string;
  swing_set?: string;
  mode_set?: string;
  /** Temperature, fan, power and mode of an air conditioner for a blaster on the home network. */
  t?: number;
  f?: unknown;
  p?: unknown;
  m?: unknown;
}

/** All that the remote of an air conditioner tells it with each press. */
export interface AcState {
  /** Whole degrees, in the rows of codesets as a text. */
  temp_set: number | string;
  /** "FAN_AUTO", "FAN_LOW", "FAN_MID" or "FAN_HI". */
  fan_set: string;
  /** "ON" or "OFF". */
  power_set: string;
  swing_set: string;
  mode_set: string;
}

/** A state with the button that leads to it and, where the codeset has codes, the code. */
export type AcStep = AcState & { func: string } & Partial<IrKey>;

export interface IrAppliance {
  _id: string;
  name: string;
  type: string;
  brand?: string;
  remote_codeset?: string | null;
  room_id?: { _id: string; name: string } | null;
  /** The blaster that sends its keys. */
  paired_ud?: { _id: string; wd_id: string; device_name?: string } | null;
  paired_appliance?: unknown;
  stb_provider_id?: string | null;
  meta?: { aliases?: Record<string, string> } | null;
}

/** An appliance as the user's account names it; its blaster by the id of its record alone. */
export type DefaultAppliance = Omit<IrAppliance, 'paired_ud'> & { paired_ud?: string | null };

/** A key of an appliance's remote on the dashboard. */
export interface RemoteShortcut {
  _id: string;
  home: string;
  type: 'remote';
  ir: { ir_appliance: IrAppliance; meta: { name: string; checked?: boolean } };
}

/** The keys of one appliance on the home's custom remote. */
export interface KeyGroup<Appliance = string> {
  /** The appliance, or its own id; nothing when it was deleted. */
  irapp?: Appliance | null;
  keys: { name: string }[];
}

/** Keys of several appliances on one remote. In detail it names the appliances with their codesets. */
export interface CustomRemote<Appliance = string> {
  _id: string;
  home_id: string;
  name?: string;
  buttons: KeyGroup<Appliance>[];
}

/** An appliance with its codeset itself in place of the codeset's id. */
export type IrApplianceWithCodeset = Omit<IrAppliance, 'remote_codeset'> & {
  remote_codeset?: Codeset | null;
};

/** A home's appliances and what is known of their blasters, by `wd_id`. */
export interface IrAppliances {
  appliances: IrAppliance[];
  devices: Record<string, DeviceInfo>;
}
