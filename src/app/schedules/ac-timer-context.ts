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
  min_temp?: number;
  max_temp?: number;
}

export function toAcTimerContext(appliance: IrAppliance, codeset: Codeset): AcTimerContext {
  const { wd_id: device_id = '', _id: sb_id = '' } = blasterOf(appliance) ?? {};
  const { type, keys = [], constraints: { min_temp, max_temp, modes = [] } = {} } = codeset;
  return {
    sb_id,
    device_id,
    ir_appliance_id: appliance._id,
    codeset: appliance.remote_codeset ?? undefined,
    type,
    ...(Number(type) === 3 ? { modes } : { codes: keys as unknown as AcStep[] }),
    ...(min_temp && max_temp && { min_temp, max_temp }),
  };
}

/** The codes that turn the unit on in this mode, or in any if the mode is unknown to them. */
function codesForOn(codes: readonly AcStep[], mode?: string) {
  const all = codes.filter(({ power_set }) => power_set === 'ON');
  const inMode = all.filter(({ mode_set }) => mode_set === mode);
  return inMode.length ? inMode : all;
}

const temperatureOf = ({ temp_set }: AcStep) => Math.trunc(Number(temp_set));

/** The temperatures that can be chosen in this mode, in whole degrees. */
export function temperaturesFor(
  { codes, min_temp = 18, max_temp = 29 }: Partial<AcTimerContext> = {},
  mode?: string,
): number[] {
  if (codes) return [...new Set(codesForOn(codes, mode).map(temperatureOf))].sort((a, b) => a - b);
  return Array.from({ length: max_temp - min_temp + 1 }, (_, index) => min_temp + index);
}

/** The fields of a request that turn an air conditioner on at a temperature, or off. */
export function acPowerFields(
  { type, codeset, codes = [], modes = [] }: AcTimerContext,
  on: boolean,
  temperature: number,
  mode?: string,
): AcPowerFields {
  const power_set = on ? 'ON' : 'OFF';
  if (Number(type) === 3) {
    const mode_set = on && mode && modes.includes(mode) ? { mode_set: mode } : {};
    return { type: 3, power_set, func: `POWER ${power_set}`, temp_set: temperature, ...mode_set };
  }
  if (on) {
    const rows = codesForOn(codes, mode).filter((row) => temperatureOf(row) === temperature);
    const { func = 'TEMP UP', mode_set } =
      rows.find((row) => row.func === 'TEMP UP') ?? rows[0] ?? {};
    const isInMode = !!mode && mode_set === mode;
    return { power_set, codeset, func, temp_set: temperature, ...(isInMode && { mode_set }) };
  }
  const off = codes.find((row) => row.func === 'POWER OFF');
  if (!off) return {};
  const { fan_set, mode_set, func, temp_set, swing_set } = off;
  return { power_set, codeset, fan_set, mode_set, func, temp_set: String(temp_set), swing_set };
}
