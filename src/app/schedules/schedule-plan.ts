import { fromDimmVal, toDimmVal } from '../core/devices/dimmer';
import { ownId } from '../core/utils/record-ids';
import { clockText, clockTime } from '../core/utils/time';
import { senderId } from '../core/model/command';
import { SwitchType } from '../core/model/device';
import { CurtainWay } from '../core/model/scene';
import { ScheduleArgs, ScheduleRecord } from '../core/model/schedule';
import { AirConditioner, powerFields } from './air-conditioner';

export type ScheduledKind = 'switch' | 'curtain' | 'ir';
export type ActType = NonNullable<ScheduleArgs['act_type']>;

/** A switch's record, a curtain's device, or an air conditioner by its id alone. */
export interface Scheduled {
  _id?: string;
  name?: string;
  UDid?: string;
  device_id?: string;
  switch_no?: number;
  switch_type?: SwitchType;
  dimming_steps?: number;
}

/** What a schedule's form holds. */
export interface SchedulePlan {
  /** "07:05", or nothing yet. */
  time: string;
  repeats: boolean;
  days: readonly number[];
  act_type: ActType;
  on: boolean;
  /** Undefined until the user has chosen one: then it is the first. */
  step?: number | undefined;
  color: string | null;
  /** 0 to 255. */
  brightness: string | null;
  curtain: CurtainWay | null;
  temp: number;
}

export const workdays: readonly number[] = [1, 2, 3, 4, 5];

export const newPlan = (more: Partial<SchedulePlan> = {}): SchedulePlan => ({
  time: '',
  repeats: true,
  days: workdays,
  act_type: 'switch',
  on: true,
  color: null,
  brightness: null,
  curtain: null,
  temp: 20,
  ...more,
});

export function planOf(schedule: ScheduleRecord, steps: number): SchedulePlan {
  const { days, actionType, ir_state, args = {} } = schedule;
  const isTimer = actionType === 'irAction';
  return newPlan({
    time: clockText(schedule),
    repeats: days.length > 0,
    days,
    act_type: args.act_type ?? 'switch',
    // Schedules that set a colour say nothing of it; a light shows its colour only when it is on.
    on: isTimer ? !!ir_state : (args.switch_state ?? 1) !== 0,
    step: args.dimm_value ? fromDimmVal(args.dimm_value, steps) : undefined,
    color: args.color_value ?? null,
    brightness: args.brightness_value?.toString() ?? null,
    curtain: args.curtain_action ?? null,
    temp: Math.trunc(Number(args.temp_set)) || 20,
  });
}

/** Whether it would do something at some time, an air conditioner at one of its temperatures. */
export function isComplete(plan: SchedulePlan, temperatures?: readonly number[]): boolean {
  const { time, repeats, days, act_type, on, temp } = plan;
  const chosen: Partial<Record<ActType, unknown>> = {
    color: plan.color,
    brightness: plan.brightness,
    curtain: plan.curtain,
  };
  const isChosen = !(act_type in chosen) || !!chosen[act_type];
  const isWarm = !on || !temperatures || temperatures.includes(temp);
  return !!time && (!repeats || days.length > 0) && isChosen && isWarm;
}

const daysOf = ({ repeats, days }: SchedulePlan) => (repeats ? [...days] : []);

const typeOf = (act_type: ActType) =>
  act_type === 'switch' || act_type === 'regulate' ? 'switchAction' : `${act_type}Action`;

const levelOf = ({ step = 1 }: SchedulePlan, steps: number) => toDimmVal(step, steps);

/** What goes with each kind of action, for new schedules and changed ones. */
function actionFields({ act_type, color, brightness, curtain }: SchedulePlan) {
  switch (act_type) {
    case 'color':
      return { color_value: color, white_channel: 0 };
    case 'brightness':
      return { brightness_value: brightness, white_channel: 1 };
    case 'curtain':
      return { curtain_action: curtain, type: 'curtain' };
    default:
      return {};
  }
}

/** The body that makes a schedule of a switch or curtain. */
export function newSchedule(plan: SchedulePlan, appliance: Scheduled, homeId?: string) {
  const { _id, UDid, device_id, switch_no, dimming_steps = 5 } = appliance;
  const { act_type, on, step } = plan;
  const hasLevel = act_type === 'regulate' || step !== undefined;
  return {
    UDid,
    deviceId: device_id,
    actionType: typeOf(act_type),
    isActive: true,
    days: daysOf(plan),
    ...clockTime(plan.time),
    id: _id && ownId(_id),
    act_type,
    device: device_id,
    key: Date.now(),
    isRepeat: plan.repeats,
    mobId: senderId,
    switch_no,
    homeId,
    ...(hasLevel && { dimm_value: levelOf(plan, dimming_steps) }),
    ...actionFields(plan),
    ...(act_type === 'switch' && { switch_state: on ? 1 : 0 }),
  };
}

/** The body that makes a schedule of an air conditioner. */
export const newTimer = (plan: SchedulePlan, unit: AirConditioner, homeId?: string) => ({
  isScheduleSceneItem: false,
  homeId,
  UDid: unit.sb_id,
  device: unit.device_id,
  isTimed: false,
  isActive: true,
  days: daysOf(plan),
  actionType: 'irAction',
  ...clockTime(plan.time),
  ir_appliance_id: unit.ir_appliance_id,
  createdTime: Date.now(),
  ir_state: plan.on,
  isRepeat: plan.repeats,
  ...powerFields(unit, plan.on, plan.temp),
});

/** The body that changes a schedule; `unit` where it is an air conditioner's. */
export function changedSchedule(
  plan: SchedulePlan,
  { _id, isActive, isTimed }: ScheduleRecord,
  { UDid, device_id, switch_no, dimming_steps = 5 }: Scheduled,
  unit?: AirConditioner | null,
) {
  const { act_type, on, temp, time } = plan;
  const device = unit ? unit.device_id : device_id;
  const [hour, mins] = time.split(':');
  return {
    scheduleId: _id,
    UDid: unit ? unit.sb_id : UDid,
    deviceId: device,
    actionType: unit ? 'irAction' : typeOf(act_type),
    isActive,
    isTimed,
    days: daysOf(plan),
    hour,
    mins,
    act_type: unit ? undefined : act_type,
    device,
    key: Date.now(),
    isRepeat: plan.repeats,
    mobId: senderId,
    ...(unit
      ? { ir_appliance_id: unit.ir_appliance_id, ir_state: on, ...powerFields(unit, on, temp) }
      : { switch_no, switch_state: on ? 1 : 0 }),
    dimm_value: act_type === 'regulate' ? levelOf(plan, dimming_steps) : null,
    ...actionFields(plan),
  };
}

/** The schedule as the cloud will list it, but for its id. */
export function listed(plan: SchedulePlan, steps: number, isTimer: boolean) {
  const { act_type, on, step, color, brightness, curtain, temp } = plan;
  const hasLevel = act_type === 'regulate' || step !== undefined;
  return {
    actionType: isTimer ? 'irAction' : typeOf(act_type),
    ...clockTime(plan.time),
    days: daysOf(plan),
    isRepeat: plan.repeats,
    ...(isTimer && { ir_state: on }),
    args: {
      ...(!isTimer && { act_type }),
      switch_state: on ? 1 : 0,
      dimm_value: hasLevel ? levelOf(plan, steps) : null,
      color_value: color,
      brightness_value: brightness,
      curtain_action: curtain,
      ...(isTimer && on && { temp_set: temp }),
    },
  };
}
