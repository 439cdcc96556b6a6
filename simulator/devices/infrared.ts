import { blasterProtocols } from '../tables/infrared.ts';
import type { AcState, Codeset, KeyCode } from '../tables/infrared.ts';
import type { Device, IrUnit, SceneAction, World } from '../world.ts';
import { getDeviceType } from './device-types.ts';

type Fields = Record<string, unknown>;

/** An infrared signal: a protocol code, a raw code, or the state of an air conditioner. */
export interface Signal {
  protocol?: unknown;
  code?: unknown;
  state?: AcState;
}

/** How long a set-top box waits for a channel's next digit. */
const nextDigitMs = 2000;

const isBlaster = ({ device_type }: Device) => !!getDeviceType(device_type).sensors_capability.IR;

/**
 * Sends signals to all appliances in the blaster's room; false if a signal belongs to no known
 * remote. There is no feedback: true does not mean that an appliance has received it.
 */
export function sendSignals(
  { codesets, ir_units }: World,
  blaster: Device,
  signals: Signal[],
): boolean {
  const isKnownSignal = (signal: Signal) =>
    codesets.some((codeset) => decodeSignal(codeset, signal));
  if (!isBlaster(blaster) || !signals.length || !signals.every(isKnownSignal)) return false;
  for (const unit of ir_units.filter(({ room }) => room === blaster.room)) {
    const codeset = codesets.find(({ _id }) => _id === unit.codeset)!;
    // Digits sent together start a new channel number.
    if (signals.length > 1) delete unit.typed;
    for (const signal of signals) receiveSignal(unit, codeset, signal);
  }
  return true;
}

function receiveSignal(unit: IrUnit, codeset: Codeset, signal: Signal) {
  const meaning = decodeSignal(codeset, signal);
  if (!meaning) return;
  // With a mask, the same code twice means that the key is held down.
  const isHeld = !!codeset.mask && unit.heard === signal.code;
  unit.heard = signal.code;
  if (isHeld) return;
  if (typeof meaning === 'string') pressKey(unit, meaning);
  else Object.assign(unit.state, meaning);
}

/** The key or the air conditioner state that a signal means to an appliance. */
function decodeSignal(codeset: Codeset, signal: Signal): string | AcState | undefined {
  const { is_ac, keys, type } = codeset;
  if (signal.state) {
    const isOwnProtocol = type === 3 && signal.protocol === codeset.protocol;
    return isOwnProtocol && isWithinLimits(codeset, signal.state) ? signal.state : undefined;
  }
  if (is_ac) {
    const row = keys.find(({ code }) => code === signal.code);
    return row && pickAcState(row);
  }
  const found = Object.entries(keys[0] ?? {}).find(([, key]) =>
    matchesKey(codeset, key as KeyCode, signal),
  );
  return found?.[0];
}

function matchesKey({ protocol, mask }: Codeset, key: KeyCode, signal: Signal) {
  if (typeof key === 'object') return !signal.protocol && key.code === signal.code;
  if (signal.protocol !== protocol || !/^(0x[\da-f]+|\d+)$/i.test(String(signal.code)))
    return false;
  const sent = BigInt(signal.code as string);
  return sent === BigInt(key) || (!!mask && sent === (BigInt(key) ^ BigInt(mask)));
}

function isWithinLimits({ constraints }: Codeset, state: AcState) {
  const { min_temp, max_temp, modes, fan_speeds } = constraints!;
  const allowedValues = {
    temp_set: Array.from({ length: max_temp - min_temp + 1 }, (_, index) => min_temp + index),
    fan_set: fan_speeds.map((speed) => (speed === 'HIGH' ? 'FAN_HI' : `FAN_${speed}`)),
    power_set: ['ON', 'OFF'],
    mode_set: modes,
  } as Record<string, unknown[]>;
  return Object.entries(state).every(([part, value]) => allowedValues[part]!.includes(value));
}

/** Missing fields stay unchanged. */
const pickAcState = ({ temp_set, fan_set, power_set, mode_set }: Fields): AcState =>
  Object.fromEntries(
    Object.entries({ temp_set, fan_set, power_set, mode_set }).filter(
      ([, value]) => value !== undefined,
    ),
  );

const stepKeys: Record<string, [part: string, by: number] | undefined> = {
  'VOLUME UP': ['volume', 1],
  'VOLUME DOWN': ['volume', -1],
  'CHANNEL UP': ['channel', 1],
  'CHANNEL DOWN': ['channel', -1],
  'FAN UP': ['speed', 1],
  'FAN DOWN': ['speed', -1],
};

/** An appliance that is off reacts only to its power keys. */
function pressKey(unit: IrUnit, key: string) {
  const { state } = unit;
  if (key === 'POWER') state.on = !state.on;
  else if (/^(POWER|ALL) (ON|OFF)$/.test(key)) state.on = key.endsWith('ON');
  else if (!state.on) return;
  const [part, by = 0] = stepKeys[key] ?? [];
  if (part) state[part] = Math.max(0, Number(state[part] ?? 0) + by);
  if (key.startsWith('SET SPEED ')) state.speed = Number(key.slice('SET SPEED '.length));
  if (key.endsWith('MUTE')) state.muted = !state.muted;
  if (key === 'RECORD' || key === 'STOP') state.recording = key === 'RECORD';
  if (/^\d$/.test(key)) {
    const now = Date.now();
    const { digits = '', at = 0 } = unit.typed ?? {};
    unit.typed = { digits: now - at < nextDigitMs ? digits + key : key, at: now };
    state.channel = Number(unit.typed.digits);
  }
  state.key = key;
}

/** Reads the signals from a cloud request; for air conditioners the cloud looks up the codes. */
export function readCloudSignals(world: World, body: Fields): Signal[] {
  const { protocol, code, codes, len, is_ac, func } = body;
  if (is_ac) {
    const codeset = world.codesets.find(({ _id }) => _id === body.codeset);
    if (!codeset?.is_ac) return [];
    const state = pickAcState(body);
    if (codeset.type === 3) {
      // Without a state the key only changes the power.
      const power_set = func === 'POWER ON' ? 'ON' : 'OFF';
      return [{ protocol: codeset.protocol, state: { power_set, ...state } }];
    }
    const row = codeset.keys.find(
      (each) =>
        each.func === func &&
        Object.entries(state).every(([part, value]) => String(each[part]) === String(value)),
    );
    return row ? [{ code: row.code }] : [];
  }
  if (typeof codes === 'string') return codes.split(',').map((each) => ({ protocol, code: each }));
  if (Array.isArray(codes)) return codes.flatMap((key: Fields) => readCloudSignals(world, key));
  if (protocol) return [{ protocol, code }];
  const isComplete = Number(body.first_seq_len) + Number(body.sec_seq_len) === len;
  return isComplete ? [{ code }] : [];
}

/** Reads the signals from a form sent over LAN, which is not URL-encoded. */
export function readFormSignals(form: string): Signal[] {
  const [, raw] = /^type=ircustom&rawlen=\d+&rawStr=(.*)&raw=anything$/s.exec(form) ?? [];
  const parts = /^\d{2,}:(\d{4,}):(\d{3,}):(\d{3,}):\d{2,}:(.+)$/s.exec(raw ?? '');
  if (parts) {
    const [, length, first, second, code] = parts;
    return Number(length) === Number(first) + Number(second) ? [{ code }] : [];
  }
  const [, json = 'null'] = /^type=protocol&irdata=(.*)$/s.exec(form) ?? [];
  try {
    const { proto, codes, pAc, t, f, p, m } = (JSON.parse(json) ?? {}) as Fields;
    const protocol = blasterProtocols[String(proto)];
    if (!protocol || !Array.isArray(codes)) return [];
    if (!pAc) return codes.map((code: unknown) => ({ protocol, code }));
    return [
      { protocol, state: pickAcState({ temp_set: t, fan_set: f, power_set: p, mode_set: m }) },
    ];
  } catch {
    return [];
  }
}

/** Reads the signals from an action of a scene or schedule. */
export function readActionSignals(world: World, action: SceneAction): Signal[] {
  const { ir_appliance_id, ir_appliance, ir_action = '', func, ir_state } = action;
  const appliance = world.ir_appliances.find(
    ({ _id }) => _id === (ir_appliance_id ?? ir_appliance),
  );
  const codeset = world.codesets.find(({ _id }) => _id === appliance?.remote_codeset);
  if (!codeset) return [];
  const key = func ?? (ir_action.replace('_', ' ') || (ir_state ? 'POWER ON' : 'POWER OFF'));
  if (codeset.is_ac) {
    const body = { ...action, is_ac: true, codeset: codeset._id, func: key };
    return readCloudSignals(world, body);
  }
  const keys = codeset.keys[0] as Record<string, KeyCode | undefined>;
  const code = keys[key as string] ?? keys.POWER;
  if (!code) return [];
  return [typeof code === 'string' ? { protocol: codeset.protocol, code } : { code: code.code }];
}
