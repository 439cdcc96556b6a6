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
  ir_app?: string;
  mask?: string | number;
  type?: string | number;
  protocol?: number;
  code?: string;
  /** Codes separated by commas, or the key records of a channel's digits. */
  codes?: string | IrKey[];
  len?: number;
  first_seq_len?: number | string;
  sec_seq_len?: number | string;
  freq?: number;
  rpt_cnt?: number;
  proto_name?: string;
  wave_gap?: number;
  /** Temperature, fan, power and mode of an air conditioner for a blaster on the home network. */
  t?: number;
  f?: unknown;
  p?: unknown;
  m?: unknown;
}

export interface IrAppliance {
  _id: string;
  name: string;
  type: string;
  brand?: string;
  remote_codeset?: string | null;
  room_id?: { _id: string; name: string } | null;
  /** The blaster that sends its keys. */
  paired_ud?: { _id: string; wd_id: string } | null;
  paired_appliance?: unknown;
  stb_provider_id?: string | null;
  meta?: { aliases?: Record<string, string> } | null;
}

/** An appliance as the user's account names it; its blaster by the id of its record alone. */
export type DefaultAppliance = Omit<IrAppliance, 'paired_ud'> & { paired_ud?: string | null };

/** A home's appliances and what is known of their blasters, by `wd_id`. */
export interface IrAppliances {
  appliances: IrAppliance[];
  devices: Record<string, DeviceInfo>;
}
