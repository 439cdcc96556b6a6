import { DeviceInfo } from './device';

/** One key of a codeset with raw signals. */
export interface IrKey {
  code: string;
  first_seq_len?: number | string;
  sec_seq_len?: number | string;
  len?: number;
}

/** By key name: a code, or an object in codesets with raw signals. */
export type IrKeys = Record<string, string | IrKey>;

/** The infrared codes of one model of remote control. */
export interface Codeset {
  _id: string;
  name?: string;
  /** The manufacturer's name for the remote control. */
  model_name?: string;
  version?: number;
  /**
   * 1: codes of a known protocol; 2: raw signals; 3: an air conditioner, described by its
   * `constraints`.
   */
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
  /** A single element; for air conditioners with codes, one per state. */
  keys?: IrKeys[];
  constraints?: { min_temp: number; max_temp: number; modes: string[]; fan_speeds: string[] };
  ad_features?: Record<string, boolean>;
}

/** A key press for an infrared blaster. The codeset determines which fields are set. */
export interface IrSignal {
  device?: string;
  userdevice?: string;
  ir_app?: string | undefined;
  mask?: string | number | undefined;
  type?: string | number;
  protocol?: number | undefined;
  code?: string;
  /** Codes separated by commas, or the keys for the digits of a channel number. */
  codes?: string | IrKey[] | undefined;
  len?: number | undefined;
  first_seq_len?: number | string;
  sec_seq_len?: number | string;
  freq?: number | undefined;
  rpt_cnt?: number | undefined;
  proto_name?: string | undefined;
  wave_gap?: number | undefined;
  /** The pressed button of an air conditioner's remote and the resulting state. */
  func?: string;
  codeset?: string;
  is_ac?: true;
  temp_set?: number;
  fan_set?: string;
  power_set?: string;
  swing_set?: string;
  mode_set?: string;
  /** Temperature, fan, power and mode of an air conditioner, for blasters on the LAN. */
  t?: number;
  f?: unknown;
  p?: unknown;
  m?: unknown;
}

/** The complete state that an air conditioner's remote sends with each key press. */
export interface AcState {
  /** Whole degrees Celsius; a string in codesets. */
  temp_set: number | string;
  /** "FAN_AUTO", "FAN_LOW", "FAN_MID" or "FAN_HI". */
  fan_set: string;
  /** "ON" or "OFF". */
  power_set: string;
  swing_set: string;
  mode_set: string;
}

/** A state, the button that leads to it and, for codesets with codes, its code. */
export type AcStep = AcState & { func: string } & Partial<IrKey>;

export interface IrAppliance {
  _id: string;
  name: string;
  type: string;
  brand?: string;
  remote_codeset?: string | null;
  room_id?: { _id: string; name: string } | null;
  /** The infrared blaster that controls the appliance. */
  paired_ud?: { _id: string; wd_id: string; device_name?: string } | null;
  paired_appliance?: unknown;
  stb_provider_id?: string | null;
  meta?: { aliases?: Record<string, string> } | null;
}

/** A default appliance in the user's account, with the record id of its blaster. */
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
  /** The appliance or its id; missing if it was deleted. */
  irapp?: Appliance | null;
  keys: { name: string }[];
}

/**
 * A remote with keys of several appliances. The detailed record contains the appliances instead of
 * their ids.
 */
export interface CustomRemote<Appliance = string> {
  _id: string;
  home_id: string;
  name?: string;
  buttons: KeyGroup<Appliance>[];
}

/** An appliance that contains its codeset instead of the codeset's id. */
export type IrApplianceWithCodeset = Omit<IrAppliance, 'remote_codeset'> & {
  remote_codeset?: Codeset | null;
};

/** A home's appliances and their blasters, by `wd_id`. */
export interface IrAppliances {
  appliances: IrAppliance[];
  devices: Record<string, DeviceInfo>;
}
