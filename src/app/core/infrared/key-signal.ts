import { AppConstants } from '../brand/app-constants';
import { DeviceInfo } from '../model/device';
import { Transport } from '../transport/transport';
import { AcStep, Codeset, IrAppliance, IrKey, IrKeys, IrSignal } from '../model/infrared';

/** The remote of an appliance, and the blaster that sends its signals. */
export interface RemoteControl {
  /** The id of the appliance. */
  ir_app: string;
  /** The blaster's own id (`wd_id`). */
  device: string;
  /** The id of the blaster's record. */
  userdevice: string;
  codesetId: string;
  codeset: Codeset;
  /** For callers that run before the home's records are loaded. */
  info?: Partial<DeviceInfo> | undefined;
}

/** Undefined without a blaster, for which the cloud also sends texts such as "null". */
export const blasterOf = ({ paired_ud }: Pick<IrAppliance, 'paired_ud'>) =>
  paired_ud?.wd_id ? paired_ud : undefined;

/** Undefined for an appliance without a blaster. */
export function toRemoteControl(
  appliance: Pick<IrAppliance, '_id' | 'paired_ud'>,
  codesetId: string,
  codeset: Codeset,
): RemoteControl | undefined {
  const { wd_id: device, _id: userdevice } = blasterOf(appliance) ?? {};
  if (!device || !userdevice) return undefined;
  return { ir_app: appliance._id, device, userdevice, codesetId, codeset };
}

/** The name of a key, or the new state of an air conditioner. */
export type KeyPress = string | AcStep;

/**
 * The codes of a remote's keys by their names. Codesets that are being tried out contain no list around
 * them.
 */
export function keysOf(codeset: Codeset | null | undefined): IrKeys {
  const { keys, is_ac } = codeset ?? {};
  return (!is_ac && [keys].flat()[0]) || {};
}

/** Each transport needs its own format. Undefined when the remote has no such key. */
export const createSignal = (remote: RemoteControl, press: KeyPress, transport: Transport) =>
  transport === 'cloud' ? createCloudSignal(remote, press) : createLanSignal(remote, press);

function createCloudSignal(remote: RemoteControl, press: KeyPress): IrSignal | undefined {
  const { ir_app, device, userdevice, codesetId, codeset } = remote;
  const { is_ac, type = 1, mask } = codeset;
  const blaster = { device, userdevice, ...(mask && { mask }) };
  const target = { ...blaster, ir_app };
  if (is_ac) {
    const state = { ...toAcState(press), type };
    // The cloud has the codes of air conditioners.
    const stateSignal = { ...state, codeset: codesetId, is_ac: true as const };
    if (ir_app !== AppConstants.toggle_mask_temp_ir_app_id) return { ...target, ...stateSignal };
    // An air conditioner that is being tried out has no record yet, and its rows contain codes.
    const row = press as Partial<IrKey>;
    return {
      ...blaster,
      ...(row.code ? { ...toRawSignal(row as IrKey, codeset), ...state } : stateSignal),
    };
  }
  const key = keysOf(codeset)[press as string];
  if (!key) return undefined;
  if (typeof key === 'object') return { ...target, ...toRawSignal(key, codeset) };
  const { protocol, len, proto_name, wave_gap, rpt_cnt, freq } = codeset;
  return withoutUndefined({
    ...target,
    protocol,
    code: key,
    len,
    proto_name,
    wave_gap,
    rpt_cnt,
    freq,
  });
}

/** On the LAN the signal must contain the codes, also those of air conditioners. */
function createLanSignal(remote: RemoteControl, press: KeyPress): IrSignal | undefined {
  const { codeset } = remote;
  const { is_ac, type, protocol, keys = [] } = codeset;
  const rows = [keys].flat();
  if (!is_ac) return createCloudSignal(remote, press);
  if (type === 3) {
    const { temp_set: t, fan_set: f, power_set, mode_set: m, func } = toAcState(press);
    const p = power_set ?? (func === 'POWER ON' ? 'ON' : 'OFF');
    return withoutUndefined({ type, protocol, t, f, p, m });
  }
  // Codesets of air conditioners have a row for each state, with the key that leads to it.
  const row = typeof press === 'string' ? rows.find(({ func }) => func === press) : press;
  return row?.code ? toRawSignal(row as IrKey, codeset) : undefined;
}

function toAcState(press: KeyPress): IrSignal {
  if (typeof press === 'string') return { func: press };
  const { temp_set, fan_set, power_set, swing_set, mode_set, func } = press;
  return { temp_set: Math.trunc(Number(temp_set)), fan_set, power_set, swing_set, mode_set, func };
}

function toRawSignal(
  { code, first_seq_len, sec_seq_len }: IrKey,
  { freq, rpt_cnt }: Codeset,
): IrSignal {
  const len = Math.trunc(Number(first_seq_len)) + Math.trunc(Number(sec_seq_len));
  return withoutUndefined({ code, first_seq_len, sec_seq_len, len, freq, rpt_cnt });
}

const withoutUndefined = (fields: Record<string, unknown>): IrSignal =>
  Object.fromEntries(Object.entries(fields).filter(([, value]) => value !== undefined));
