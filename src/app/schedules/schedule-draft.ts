import { fromDimmVal } from '../core/devices/dimmer';
import { toHHmm } from '../core/utils/time';
import { SwitchType } from '../core/model/device';
import { CurtainDirection } from '../core/model/scene';
import { ScheduleArgs, ScheduleRecord } from '../core/model/schedule';
import { AcTimerContext, toSupportedMode } from './ac-timer-context';

export type ScheduleTargetKind = 'switch' | 'curtain' | 'ir';
export type ActType = NonNullable<ScheduleArgs['act_type']>;

/** Fields of a switch's or curtain's record; empty for an air conditioner. */
export interface ScheduledAppliance {
  _id?: string;
  name?: string;
  UDid?: string;
  device_id?: string;
  switch_no?: number;
  switch_type?: SwitchType;
  dimming_steps?: number;
}

/** The values of the schedule form. */
export interface ScheduleDraft {
  /** "07:05", or empty. */
  time: string;
  repeats: boolean;
  days: readonly number[];
  act_type: ActType;
  on: boolean;
  /** Step of a dimmer, from 1; undefined until the user moves the slider. */
  step?: number | undefined;
  color: string | null;
  /** 0 to 255. */
  brightness: string | null;
  curtain: CurtainDirection | null;
  temperature: number;
  /** Of an air conditioner that is turned on: "COOL", "HEAT" ...; undefined if unknown. */
  mode?: string | undefined;
}

export const workdays: readonly number[] = [1, 2, 3, 4, 5];

export const newScheduleDraft = (values: Partial<ScheduleDraft> = {}): ScheduleDraft => ({
  time: '',
  repeats: true,
  days: workdays,
  act_type: 'switch',
  on: true,
  color: null,
  brightness: null,
  curtain: null,
  temperature: 20,
  ...values,
});

/** `acContext` has the present codes of an air conditioner, which may lack the schedule's mode. */
export function toScheduleDraft(
  schedule: ScheduleRecord,
  dimmerSteps: number,
  acContext?: AcTimerContext | null,
): ScheduleDraft {
  const { days, actionType, ir_state, args = {} } = schedule;
  const isTimer = actionType === 'irAction';
  return newScheduleDraft({
    time: toHHmm(schedule),
    repeats: days.length > 0,
    days,
    act_type: args.act_type ?? 'switch',
    // Schedules that set a colour have no `switch_state`; they turn the light on.
    on: isTimer ? !!ir_state : (args.switch_state ?? 1) !== 0,
    step: args.dimm_value ? fromDimmVal(args.dimm_value, dimmerSteps) : undefined,
    color: args.color_value ?? null,
    brightness: args.brightness_value?.toString() ?? null,
    curtain: args.curtain_action ?? null,
    temperature: Math.trunc(Number(args.temp_set)) || 20,
    // The code for "off" contains a mode, too, which nobody has chosen.
    ...(isTimer && ir_state && { mode: toSupportedMode(args.mode_set, acContext) }),
  });
}

/** Whether the form can be saved: time, days and the value of its action are set. */
export function isScheduleComplete(
  draft: ScheduleDraft,
  temperatures?: readonly number[],
): boolean {
  const { time, repeats, days, act_type, on, temperature } = draft;
  const valueByType: Partial<Record<ActType, unknown>> = {
    color: draft.color,
    brightness: draft.brightness,
    curtain: draft.curtain,
  };
  const hasValue = !(act_type in valueByType) || !!valueByType[act_type];
  const hasTemperature = !on || !temperatures || temperatures.includes(temperature);
  return !!time && (!repeats || days.length > 0) && hasValue && hasTemperature;
}
