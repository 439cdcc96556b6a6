import { AppConstants } from '../brand/app-constants';
import { DeviceInfo } from '../model/device';
import { AcStep, Codeset, IrAppliance, IrKey, IrKeys, IrSignal } from '../model/infrared';

/** By which road a signal reaches the blaster: each takes another form of it. */
export type SignalTransport = 'cloud' | 'home';

/** An appliance's remote in the hand, and the blaster that sends for it. */
export interface RemoteControl {
  /** The appliance's own id. */
  ir_app: string;
  /** The blaster's own id (`wd_id`), and that of its record. */
  device: string;
  userdevice: string;
  codesetId: string;
  codeset: Codeset;
  /** What the caller knows of the blaster, where the home's records may not be read yet. */
  info?: Partial<DeviceInfo> | undefined;
}

/** The blaster that sends for an appliance; nothing when it has none. The cloud also sends words for that. */
export const blasterOf = ({ paired_ud }: Pick<IrAppliance, 'paired_ud'>) =>
  paired_ud?.wd_id ? paired_ud : undefined;

/** The remote of an appliance with its codeset; nothing without a blaster. */
export function toRemoteControl(
  appliance: Pick<IrAppliance, '_id' | 'paired_ud'>,
  codesetId: string,
  codeset: Codeset,
): RemoteControl | undefined {
  const { wd_id: device, _id: userdevice } = blasterOf(appliance) ?? {};
  if (!device || !userdevice) return undefined;
  return { ir_app: appliance._id, device, userdevice, codesetId, codeset };
}

/** The name of a key or, for an air conditioner, the whole state that is wanted. */
export type KeyPress = string | AcStep;

/** What a remote's keys send, by their names; of codesets on trial it comes without a list around it. */
export function keysOf(codeset: Codeset | null | undefined): IrKeys {
  const { keys, is_ac } = codeset ?? {};
  return (!is_ac && [keys].flat()[0]) || {};
}

/** The signal of a press; nothing when the remote has no such key. */
export const createSignal = (remote: RemoteControl, press: KeyPress, road: SignalTransport) =>
  road === 'cloud' ? createCloudSignal(remote, press) : createLanSignal(remote, press);

function createCloudSignal(remote: RemoteControl, press: KeyPress): IrSignal | undefined {
  const { ir_app, device, userdevice, codesetId, codeset } = remote;
  const { is_ac, type = 1, mask } = codeset;
  const blaster = { device, userdevice, ...(mask && { mask }) };
  const target = { ...blaster, ir_app };
  if (is_ac) {
    const state = { ...toAcState(press), type };
    // The cloud knows the codes of air conditioners.
    const known = { ...state, codeset: codesetId, is_ac: true as const };
    if (ir_app !== AppConstants.toggle_mask_temp_ir_app_id) return { ...target, ...known };
    // One that is only tried out is no appliance of the home yet, and its rows bring their own codes.
    const row = press as Partial<IrKey>;
    return {
      ...blaster,
      ...(row.code ? { ...toRawSignal(row as IrKey, codeset), ...state } : known),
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

/** A blaster on the home network does not know the codes of air conditioners. */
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
  // Their tables have a row for each state, which names the key that leads there.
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

/** Fields that the codeset does not have stay out of the record. */
const withoutUndefined = (fields: Record<string, unknown>): IrSignal =>
  Object.fromEntries(Object.entries(fields).filter(([, value]) => value !== undefined));
