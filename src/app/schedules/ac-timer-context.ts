import { hasLimits, rowsOf, temperatureOf, toFanSet } from '../core/infrared/ac-states';
import { blasterOf } from '../core/infrared/key-signal';
import { AcStep, Codeset, IrAppliance } from '../core/model/infrared';
import { AcPowerFields } from '../core/model/schedule';

/** What the cloud needs to control an air conditioner from a schedule. */
export interface AcTimerContext {
  /** Record id and device id of the infrared blaster. */
  sb_id: string;
  device_id: string;
  ir_appliance_id: string;
  codeset?: string | undefined;
  /** Type of the codeset; type 3 has limits instead of a code table. */
  type?: number | string | undefined;
  /** The rows of the code table. */
  codes?: readonly AcStep[];
  modes?: readonly string[];
  /** The fan speeds, as schedules contain them; empty with a code table. */
  fanSets?: readonly string[];
  min_temp?: number;
  max_temp?: number;
}

export function toAcTimerContext(appliance: IrAppliance, codeset: Codeset): AcTimerContext {
  const { wd_id: device_id = '', _id: sb_id = '' } = blasterOf(appliance) ?? {};
  const { type, constraints } = codeset;
  const { min_temp, max_temp, modes = [], fan_speeds = [] } = constraints ?? {};
  const codes = rowsOf(codeset);
  return {
    sb_id,
    device_id,
    ir_appliance_id: appliance._id,
    codeset: appliance.remote_codeset ?? undefined,
    type,
    ...(hasLimits(codeset)
      ? { modes, fanSets: fan_speeds.map(toFanSet) }
      : { codes, modes: findOnCodes(codes).map(({ mode_set }) => mode_set) }),
    ...(min_temp && max_temp && { min_temp, max_temp }),
  };
}

/** The codes that turn the unit on in this mode, or in any if the mode is unknown to them. */
function findOnCodes(codes: readonly AcStep[], mode?: string) {
  const all = codes.filter(({ power_set }) => power_set === 'ON');
  const inMode = all.filter(({ mode_set }) => mode_set === mode);
  return inMode.length ? inMode : all;
}

/** The value, or the first one of these codes if they lack it; undefined if it is unknown. */
const toSupported = (value: string | undefined, values: readonly string[] = []) =>
  value && !values.includes(value) ? (values[0] ?? value) : value;

/** The mode of a schedule that turns the unit on, also after the remote has got other codes. */
export const toSupportedMode = (mode: string | undefined, context?: AcTimerContext | null) =>
  context ? toSupported(mode, context.modes) : mode;

/** The temperatures that can be chosen in this mode, in whole degrees. */
export function temperaturesFor(
  { codes, min_temp = 18, max_temp = 29 }: Partial<AcTimerContext> = {},
  mode?: string,
): number[] {
  if (codes) return [...new Set(findOnCodes(codes, mode).map(temperatureOf))].sort((a, b) => a - b);
  return Array.from({ length: max_temp - min_temp + 1 }, (_, index) => min_temp + index);
}

/**
 * The fields of a request that turn an air conditioner on at a temperature, or off. The cloud keeps what an edit
 * lacks: `stored` fields, which may be from other codes, are replaced by what these codes have.
 */
export function acPowerFields(
  { type = 1, codeset, codes = [], modes = [], fanSets }: AcTimerContext,
  on: boolean,
  temperature: number,
  mode?: string,
  stored: AcPowerFields = {},
): AcPowerFields {
  const power_set = on ? 'ON' : 'OFF';
  if (hasLimits({ type })) {
    return {
      type: 3,
      power_set,
      func: `POWER ${power_set}`,
      temp_set: temperature,
      mode_set: on && mode && modes.includes(mode) ? mode : toSupported(stored.mode_set, modes),
      fan_set: toSupported(stored.fan_set, fanSets),
      ...(stored.codeset && { codeset }),
    };
  }
  const typeField = stored.type && { type: Number(type) };
  if (on) {
    const rows = findOnCodes(codes, mode).filter((row) => temperatureOf(row) === temperature);
    const row = rows.find(({ func }) => func === 'TEMP UP') ?? rows[0];
    const { func = 'TEMP UP', mode_set, fan_set, swing_set } = row ?? {};
    const isInMode = !!mode && mode_set === mode;
    return {
      ...typeField,
      power_set,
      codeset,
      func,
      temp_set: temperature,
      ...((isInMode || stored.mode_set) && { mode_set }),
      ...(stored.fan_set && { fan_set }),
      ...(stored.swing_set && { swing_set }),
    };
  }
  const off = codes.find((row) => row.func === 'POWER OFF');
  if (!off) return {};
  const { fan_set, mode_set, func, temp_set, swing_set } = off;
  return {
    ...typeField,
    power_set,
    codeset,
    fan_set,
    mode_set,
    func,
    temp_set: String(temp_set),
    swing_set,
  };
}
