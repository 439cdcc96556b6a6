import { blasterOf } from '../core/infrared/key-signal';
import { Codeset, IrAppliance } from '../core/model/infrared';
import { AcPowerFields } from '../core/model/schedule';

/** A row of an air conditioner's code table: the infrared code for one state. */
export interface AcCodeRow {
  codeset?: string;
  power_set?: string;
  fan_set?: string;
  mode_set?: string;
  func?: string;
  temp_set?: string | number;
  swing_set?: string;
}

/** What the cloud needs to control an air conditioner from a schedule. */
export interface AcTimerContext {
  /** Record id and device id of the infrared blaster. */
  sb_id: string;
  device_id: string;
  ir_appliance_id: string;
  /** Type of the codeset; type 3 has temperature limits instead of a code table. */
  type?: number | string | undefined;
  /** Rows that turn it off and on; false stands for a missing row. */
  power_codes?: readonly (AcCodeRow | false | null | undefined)[];
  min_temp?: number;
  max_temp?: number;
}

export function toAcTimerContext(appliance: IrAppliance, codeset: Codeset): AcTimerContext {
  const { wd_id: device_id = '', _id: sb_id = '' } = blasterOf(appliance) ?? {};
  const { type, keys = [], constraints: { min_temp, max_temp } = {} } = codeset;
  const rows = keys as unknown as AcCodeRow[];
  const power_codes = ['POWER OFF', 'POWER ON'].flatMap((key) => {
    const row = rows.find(({ func }) => func === key);
    return row
      ? [{ ...row, codeset: appliance.remote_codeset!, temp_set: String(row.temp_set) }]
      : [];
  });
  return {
    sb_id,
    device_id,
    ir_appliance_id: appliance._id,
    type,
    power_codes,
    ...(min_temp && max_temp && { min_temp, max_temp }),
  };
}

/** The temperatures that can be chosen, in whole degrees. */
export const temperaturesFor = ({ min_temp = 18, max_temp = 29 }: Partial<AcTimerContext> = {}) =>
  Array.from({ length: max_temp - min_temp + 1 }, (_, index) => min_temp + index);

/** The fields of a request that turn an air conditioner on at a temperature, or off. */
export function acPowerFields(
  { type, power_codes = [] }: AcTimerContext,
  on: boolean,
  temperature: number,
): AcPowerFields {
  const power_set = on ? 'ON' : 'OFF';
  if (Number(type) === 3) {
    return { type: 3, power_set, func: `POWER ${power_set}`, temp_set: temperature };
  }
  const rows = power_codes.filter((row) => !!row);
  if (on) {
    const codeset = rows.find((row) => row.codeset)?.codeset;
    return { power_set, codeset, func: 'TEMP UP', temp_set: temperature };
  }
  const off = rows.findLast((row) => row.power_set === 'OFF');
  if (!off) return {};
  const { codeset, fan_set, mode_set, func, temp_set, swing_set } = off;
  return { power_set, codeset, fan_set, mode_set, func, temp_set, swing_set };
}
