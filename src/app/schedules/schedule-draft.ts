import { fromDimmVal, toDimmVal } from '../core/devices/dimmer';
import { stripCachePrefix } from '../core/utils/record-ids';
import { toHHmm, parseHHmm } from '../core/utils/time';
import { senderId } from '../core/model/command';
import { SwitchType } from '../core/model/device';
import { CurtainDirection } from '../core/model/scene';
import { ScheduleArgs, ScheduleRecord } from '../core/model/schedule';
import { AcTimerContext, acPowerFields } from './ac-timer-context';

export type ScheduleTargetKind = 'switch' | 'curtain' | 'ir';
export type ActType = NonNullable<ScheduleArgs['act_type']>;

/** A switch's record, a curtain's device, or an air conditioner by its id alone. */
export interface ScheduledAppliance {
  _id?: string;
  name?: string;
  UDid?: string;
  device_id?: string;
  switch_no?: number;
  switch_type?: SwitchType;
  dimming_steps?: number;
}

/** What a schedule's form holds. */
export interface ScheduleDraft {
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
  curtain: CurtainDirection | null;
  temperature: number;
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

export function toScheduleDraft(schedule: ScheduleRecord, dimmerSteps: number): ScheduleDraft {
  const { days, actionType, ir_state, args = {} } = schedule;
  const isTimer = actionType === 'irAction';
  return newScheduleDraft({
    time: toHHmm(schedule),
    repeats: days.length > 0,
    days,
    act_type: args.act_type ?? 'switch',
    // Schedules that set a colour say nothing of it; a light shows its colour only when it is on.
    on: isTimer ? !!ir_state : (args.switch_state ?? 1) !== 0,
    step: args.dimm_value ? fromDimmVal(args.dimm_value, dimmerSteps) : undefined,
    color: args.color_value ?? null,
    brightness: args.brightness_value?.toString() ?? null,
    curtain: args.curtain_action ?? null,
    temperature: Math.trunc(Number(args.temp_set)) || 20,
  });
}

/** Whether it would do something at some time, an air conditioner at one of its temperatures. */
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

const daysOf = ({ repeats, days }: ScheduleDraft) => (repeats ? [...days] : []);

const actionTypeOf = (act_type: ActType) =>
  act_type === 'switch' || act_type === 'regulate' ? 'switchAction' : `${act_type}Action`;

const dimmValueOf = ({ step = 1 }: ScheduleDraft, dimmerSteps: number) =>
  toDimmVal(step, dimmerSteps);

/** What goes with each kind of action, for new schedules and changed ones. */
function actionFields({ act_type, color, brightness, curtain }: ScheduleDraft) {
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
export function createScheduleBody(
  draft: ScheduleDraft,
  appliance: ScheduledAppliance,
  homeId?: string,
) {
  const { _id, UDid, device_id, switch_no, dimming_steps = 5 } = appliance;
  const { act_type, on, step } = draft;
  const hasLevel = act_type === 'regulate' || step !== undefined;
  return {
    UDid,
    deviceId: device_id,
    actionType: actionTypeOf(act_type),
    isActive: true,
    days: daysOf(draft),
    ...parseHHmm(draft.time),
    id: _id && stripCachePrefix(_id),
    act_type,
    device: device_id,
    key: Date.now(),
    isRepeat: draft.repeats,
    mobId: senderId,
    switch_no,
    homeId,
    ...(hasLevel && { dimm_value: dimmValueOf(draft, dimming_steps) }),
    ...actionFields(draft),
    ...(act_type === 'switch' && { switch_state: on ? 1 : 0 }),
  };
}

/** The body that makes a schedule of an air conditioner. */
export const createTimerBody = (
  draft: ScheduleDraft,
  context: AcTimerContext,
  homeId?: string,
) => ({
  isScheduleSceneItem: false,
  homeId,
  UDid: context.sb_id,
  device: context.device_id,
  isTimed: false,
  isActive: true,
  days: daysOf(draft),
  actionType: 'irAction',
  ...parseHHmm(draft.time),
  ir_appliance_id: context.ir_appliance_id,
  createdTime: Date.now(),
  ir_state: draft.on,
  isRepeat: draft.repeats,
  ...acPowerFields(context, draft.on, draft.temperature),
});

/** The body that changes a schedule; `unit` where it is an air conditioner's. */
export function editScheduleBody(
  draft: ScheduleDraft,
  { _id, isActive, isTimed }: ScheduleRecord,
  { UDid, device_id, switch_no, dimming_steps = 5 }: ScheduledAppliance,
  acContext?: AcTimerContext | null,
) {
  const { act_type, on, temperature, time } = draft;
  const device = acContext ? acContext.device_id : device_id;
  const [hour, mins] = time.split(':');
  return {
    scheduleId: _id,
    UDid: acContext ? acContext.sb_id : UDid,
    deviceId: device,
    actionType: acContext ? 'irAction' : actionTypeOf(act_type),
    isActive,
    isTimed,
    days: daysOf(draft),
    hour,
    mins,
    act_type: acContext ? undefined : act_type,
    device,
    key: Date.now(),
    isRepeat: draft.repeats,
    mobId: senderId,
    ...(acContext
      ? {
          ir_appliance_id: acContext.ir_appliance_id,
          ir_state: on,
          ...acPowerFields(acContext, on, temperature),
        }
      : { switch_no, switch_state: on ? 1 : 0 }),
    dimm_value: act_type === 'regulate' ? dimmValueOf(draft, dimming_steps) : null,
    ...actionFields(draft),
  };
}

/** The schedule as the cloud will list it, but for its id. */
export function toRecord(draft: ScheduleDraft, dimmerSteps: number, isTimer: boolean) {
  const { act_type, on, step, color, brightness, curtain, temperature } = draft;
  const hasLevel = act_type === 'regulate' || step !== undefined;
  return {
    actionType: isTimer ? 'irAction' : actionTypeOf(act_type),
    ...parseHHmm(draft.time),
    days: daysOf(draft),
    isRepeat: draft.repeats,
    ...(isTimer && { ir_state: on }),
    args: {
      ...(!isTimer && { act_type }),
      switch_state: on ? 1 : 0,
      dimm_value: hasLevel ? dimmValueOf(draft, dimmerSteps) : null,
      color_value: color,
      brightness_value: brightness,
      curtain_action: curtain,
      ...(isTimer && on && { temp_set: temperature }),
    },
  };
}
