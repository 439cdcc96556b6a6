/*
 * Translates a filled-in schedule draft into the bodies that create or edit a schedule, and into
 * the record shape used for a stored one. Switches and curtains go through toAction, which picks
 * the fields of the chosen action type; air conditioners take theirs from acPowerFields and an
 * AcTimerContext instead. Days and dimmer values come from shared helpers, so a request and its
 * matching record agree on them. Nothing is kept between calls, but the creating and editing
 * bodies read the clock, so two calls with the same draft can differ.
 */
import { toDimmVal } from '../core/devices/dimmer';
import { senderId } from '../core/model/command';
import {
  CreateScheduleRequest,
  CreateTimerRequest,
  EditScheduleRequest,
  ScheduleAction,
  ScheduleRecord,
} from '../core/model/schedule';
import { stripCachePrefix } from '../core/utils/record-ids';
import { parseHHmm } from '../core/utils/time';
import { AcTimerContext, acPowerFields } from './ac-timer-context';
import { ScheduledAppliance, ScheduleDraft } from './schedule-draft';

/**
 * A one-time schedule is sent with no days, even if the draft still holds some: repeats false with
 * [6] gives []. The spread makes a fresh array, so the draft's readonly list is not shared.
 */
const daysOf = ({ repeats, days }: ScheduleDraft) => (repeats ? [...days] : []);

/**
 * A slider that was never moved leaves step undefined and counts as step 1; with 5 steps that
 * becomes 20, while step 5 becomes 99.
 */
const dimmValueOf = ({ step = 1 }: ScheduleDraft, dimmerSteps: number) =>
  toDimmVal(step, dimmerSteps);

/**
 * Each case returns only the fields of its own action, so a dimmer schedule carries dimm_value but
 * no switch_state from here. Callers spread the result last, which lets it replace their defaults.
 */
function toAction(draft: ScheduleDraft, dimmerSteps: number): ScheduleAction {
  const { act_type } = draft;
  switch (act_type) {
    case 'switch':
      return { act_type, actionType: 'switchAction', switch_state: draft.on ? 1 : 0 };
    case 'regulate':
      return {
        act_type,
        actionType: 'switchAction',
        dimm_value: dimmValueOf(draft, dimmerSteps),
      };
    case 'color':
      return { act_type, actionType: 'colorAction', color_value: draft.color, white_channel: 0 };
    case 'brightness':
      return {
        act_type,
        actionType: 'brightnessAction',
        brightness_value: draft.brightness,
        white_channel: 1,
      };
    case 'curtain':
      return {
        act_type,
        actionType: 'curtainAction',
        curtain_action: draft.curtain,
        type: 'curtain',
      };
  }
}

/** Creates a schedule for a switch or curtain. */
export function createScheduleBody(
  draft: ScheduleDraft,
  { _id, UDid, device_id, switch_no, dimming_steps = 5 }: ScheduledAppliance,
  homeId?: string,
): CreateScheduleRequest {
  return {
    UDid,
    deviceId: device_id,
    device: device_id,
    id: _id && stripCachePrefix(_id),
    switch_no,
    homeId,
    isActive: true,
    ...parseHHmm(draft.time),
    days: daysOf(draft),
    isRepeat: draft.repeats,
    key: Date.now(),
    mobId: senderId,
    ...toAction(draft, dimming_steps),
  };
}

/** Creates a schedule for an air conditioner. */
export const createTimerBody = (
  draft: ScheduleDraft,
  context: AcTimerContext,
  homeId?: string,
): CreateTimerRequest => ({
  UDid: context.sb_id,
  device: context.device_id,
  homeId,
  isActive: true,
  isTimed: false,
  isScheduleSceneItem: false,
  ...parseHHmm(draft.time),
  days: daysOf(draft),
  isRepeat: draft.repeats,
  createdTime: Date.now(),
  actionType: 'irAction',
  ir_appliance_id: context.ir_appliance_id,
  ir_state: draft.on,
  ...acPowerFields(context, draft.on, draft.temperature, draft.mode),
});

/** Edits a schedule; `acContext` is set for air conditioners. */
export function editScheduleBody(
  draft: ScheduleDraft,
  { _id, isActive, isTimed, args }: ScheduleRecord,
  { UDid, device_id, switch_no, dimming_steps = 5 }: ScheduledAppliance,
  acContext?: AcTimerContext | null,
): EditScheduleRequest {
  // Unlike the creating bodies, an edit sends the time as text with its leading zeros: "07:05"
  // gives "07" and "05", not 7 and 5.
  const [hour = '', mins = ''] = draft.time.split(':');
  const edited = {
    scheduleId: _id,
    isActive,
    isTimed,
    hour,
    mins,
    days: daysOf(draft),
    isRepeat: draft.repeats,
    key: Date.now(),
    mobId: senderId,
  };
  // The context alone decides the branch; the draft is not asked whether it belongs to an air
  // conditioner. The stored args go along to acPowerFields, which creating a timer has no
  // counterpart for.
  if (acContext) {
    return {
      ...edited,
      UDid: acContext.sb_id,
      deviceId: acContext.device_id,
      device: acContext.device_id,
      dimm_value: null,
      actionType: 'irAction',
      ir_appliance_id: acContext.ir_appliance_id,
      ir_state: draft.on,
      ...acPowerFields(acContext, draft.on, draft.temperature, draft.mode, args),
    };
  }
  // dimm_value and switch_state are defaults that toAction may overwrite, so its spread must stay
  // last. A curtain keeps the null dimm_value, whereas a dimmer replaces it.
  return {
    ...edited,
    UDid,
    deviceId: device_id,
    device: device_id,
    switch_no,
    switch_state: draft.on ? 1 : 0,
    dimm_value: null,
    ...toAction(draft, dimming_steps),
  };
}

/** The schedule as the cloud will return it, without its id. */
export function toScheduleRecord(
  draft: ScheduleDraft,
  dimmerSteps: number,
  isTimer: boolean,
): Omit<ScheduleRecord, '_id' | 'isActive'> {
  const { act_type, on, color, brightness, curtain, temperature, mode } = draft;
  // Spreading false adds nothing, so act_type appears only for switches and curtains, and ir_state
  // only for timers. Temperature and mode are written only for a timer that turns on.
  return {
    actionType: isTimer ? 'irAction' : toAction(draft, dimmerSteps).actionType,
    ...parseHHmm(draft.time),
    days: daysOf(draft),
    isRepeat: draft.repeats,
    ...(isTimer && { ir_state: on }),
    args: {
      ...(!isTimer && { act_type }),
      switch_state: on ? 1 : 0,
      dimm_value: act_type === 'regulate' ? dimmValueOf(draft, dimmerSteps) : null,
      color_value: color,
      brightness_value: brightness,
      curtain_action: curtain,
      ...(isTimer && on && { temp_set: temperature, ...(mode && { mode_set: mode }) }),
    },
  };
}
