import { airConditionerType } from '../infrared/appliance-types';
import { fromDimmVal, toDimmVal } from '../devices/dimmer';
import { stripCachePrefix } from '../utils/record-ids';
import { SwitchAppliance } from '../model/device';
import { IrAppliance } from '../model/infrared';
import { CurtainDirection, LightValues, SceneAction } from '../model/scene';

/** What is to happen to one output. */
export interface SwitchChoice extends LightValues {
  on: boolean;
  /** A dimmer's, from 1. */
  step?: number;
  /** What a colour light is to show; without one it is only switched. */
  look?: keyof typeof looks | undefined;
}

/** The device that does something, and its room. */
export type ActionTarget = Pick<SceneAction, 'UDid' | 'device' | 'room_id'>;

/** When a routine does something; scenes have no such thing. */
export interface ScheduleTime {
  hour: number;
  mins: number;
  days: number[];
}

const looks = {
  color: { actionType: 'colorAction', fields: ['color_value'], white_channel: 0 },
  brightness: { actionType: 'brightnessAction', fields: ['brightness_value'], white_channel: 1 },
  www: { actionType: 'tempAction', fields: ['kelvin_value', 'kelvin_color'], white_channel: 1 },
} as const;

const valueFields = Object.values(looks).flatMap(({ fields }) => [...fields]);

const pickValues = (from: LightValues, fields: readonly (keyof LightValues)[]): LightValues =>
  Object.fromEntries(
    fields.flatMap((field) => (from[field] === undefined ? [] : [[field, from[field]]])),
  );

const timeFields = (due?: ScheduleTime) => due && { ...due, isRepeat: true };

/** The actions that bring an output into the chosen state, in the order in which they are carried out. */
export function switchActions(
  doer: ActionTarget,
  { _id, name, switch_no, switch_type, dimming_steps = 5 }: SwitchAppliance,
  choice: SwitchChoice,
  due?: ScheduleTime,
): SceneAction[] {
  const { on, step, look } = choice;
  const turned: SceneAction = {
    ...doer,
    actionType: 'switchAction',
    act_type: 'switch',
    switch_appliance_id: stripCachePrefix(_id),
    switch_no,
    switch_state: on ? 1 : 0,
    ...(name && { name }),
    type: null,
    schedule_scene_type: null,
    ...timeFields(due),
  };
  if (switch_type === 'regulator') {
    const action = { ...turned, ...(step && { dimm_value: toDimmVal(step, dimming_steps) }) };
    return on ? [{ ...action, act_type: 'regulate' }, action] : [action];
  }
  if (switch_type !== 'color' || !look) return [turned];
  const { actionType, fields, white_channel } = looks[look];
  if (!on && choice[fields[0]] === undefined) return [turned];
  const lit = { ...turned, ...pickValues(choice, fields) };
  if (due) return [{ ...lit, actionType, white_channel }];
  return on ? [lit, { ...lit, act_type: 'color', actionType }] : [lit];
}

/** Whether a light is to show something that nobody has chosen. */
export const lacksLook = (action: SceneAction) =>
  Object.values(looks).some(
    ({ actionType, fields }) => action.actionType === actionType && action[fields[0]] === undefined,
  );

/**
 * What was chosen for an output: of a scene it takes all the output's actions, of a routine one at a
 * time, the "regulate" copies left out.
 */
export function toSwitchChoice(actions: readonly SceneAction[], dimming_steps = 5): SwitchChoice {
  const shown = actions.find(({ actionType }) => lookOf(actionType)) ?? actions[0];
  const level = actions.find(({ dimm_value }) => dimm_value !== undefined)?.dimm_value;
  const look = shown && lookOf(shown.actionType);
  return {
    on: !!actions[0]?.switch_state,
    ...(level !== undefined && { step: fromDimmVal(level, dimming_steps) }),
    ...(look && { look }),
    ...(shown && pickValues(shown, valueFields)),
  };
}

const lookOf = (actionType: SceneAction['actionType']) =>
  (Object.keys(looks) as (keyof typeof looks)[]).find(
    (look) => looks[look].actionType === actionType,
  );

export const curtainAction = (
  doer: ActionTarget,
  curtain_action: CurtainDirection,
  due?: ScheduleTime,
): SceneAction => ({
  ...doer,
  actionType: 'curtainAction',
  act_type: 'curtain',
  switch_appliance_id: null,
  switch_no: null,
  switch_state: due ? null : 0,
  curtain_action,
  type: 'curtain',
  schedule_scene_type: due ? 'curtain' : null,
  ...timeFields(due),
});

/** A remote without its blaster does nothing. */
export function remoteAction(
  remote: IrAppliance,
  on: boolean,
  due?: ScheduleTime,
): SceneAction | undefined {
  const { paired_ud, room_id, type } = remote;
  if (!paired_ud?._id || !paired_ud.wd_id) return undefined;
  const id = remote._id;
  const power = on ? 'ON' : 'OFF';
  return {
    UDid: paired_ud._id,
    device: paired_ud.wd_id,
    room_id: room_id?._id ?? null,
    actionType: 'irAction',
    ir_appliance_id: id,
    ir_appliance: id,
    ir_action: `POWER_${power}`,
    ...timeFields(due),
    ...(due && type === airConditionerType && { func: `POWER ${power}`, power_set: power }),
  };
}
