import { blasterOf } from '../core/infrared/key-signal';
import { Codeset, IrAppliance } from '../core/model/infrared';

/** One state of an air conditioner whose codes stand in a table. */
export interface AcCodeRow {
  codeset?: string;
  power_set?: string;
  fan_set?: string;
  mode_set?: string;
  func?: string;
  temp_set?: string | number;
  swing_set?: string;
}

/** What a schedule needs to know of an air conditioner. */
export interface AcTimerContext {
  /** Record id and own id of the blaster. */
  sb_id: string;
  device_id: string;
  /** The appliance's own id. */
  ir_appliance_id: string;
  /** The codeset's type; 3 is described by its limits alone. */
  type?: number | string | undefined;
  /** Rows of the code table that turn it off and on; one that the table lacks may stand for false. */
  power_codes?: readonly (AcCodeRow | false | null | undefined)[];
  min_temp?: number;
  max_temp?: number;
}

/** An appliance of the home with the codes that it obeys. */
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

/** The whole degrees that can be chosen. */
export const temperaturesFor = ({ min_temp = 18, max_temp = 29 }: Partial<AcTimerContext> = {}) =>
  Array.from({ length: max_temp - min_temp + 1 }, (_, at) => min_temp + at);

/** What turns an air conditioner on at a temperature, or off. */
export function acPowerFields(
  { type, power_codes = [] }: AcTimerContext,
  on: boolean,
  temperature: number,
) {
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
