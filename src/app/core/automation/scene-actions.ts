import { airConditionerType } from '../infrared/appliance-types';
import { blasterOf } from '../infrared/key-signal';
import { fromDimmVal, toDimmVal } from '../devices/dimmer';
import { stripCachePrefix } from '../utils/record-ids';
import { SwitchAppliance } from '../model/device';
import { IrAppliance } from '../model/infrared';
import { CurtainDirection, LightValues, SceneAction } from '../model/scene';

/** The state that a scene or routine gives a switch. */
export interface SwitchChoice extends LightValues {
  on: boolean;
  /** The step of a dimmer, counted from 1. */
  step?: number;
  /** What a colour light shows; without it the light is only switched. */
  look?: keyof typeof looks | undefined;
}

/** The ids of the device and its room. */
export type ActionTarget = Pick<SceneAction, 'UDid' | 'device' | 'room_id'>;

/** Only for routines. */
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

const timeFields = (time?: ScheduleTime) => time && { ...time, isRepeat: true };

/** The actions that set this state, in the order of execution. */
export function switchActions(
  target: ActionTarget,
  { _id, name, switch_no, switch_type, dimming_steps = 5 }: SwitchAppliance,
  choice: SwitchChoice,
  time?: ScheduleTime,
): SceneAction[] {
  const { on, step, look } = choice;
  const action: SceneAction = {
    ...target,
    actionType: 'switchAction',
    act_type: 'switch',
    switch_appliance_id: stripCachePrefix(_id),
    switch_no,
    switch_state: on ? 1 : 0,
    ...(name && { name }),
    type: null,
    schedule_scene_type: null,
    ...timeFields(time),
  };
  if (switch_type === 'regulator') {
    const dimmerAction = { ...action, ...(step && { dimm_value: toDimmVal(step, dimming_steps) }) };
    return on ? [{ ...dimmerAction, act_type: 'regulate' }, dimmerAction] : [dimmerAction];
  }
  if (switch_type !== 'color' || !look) return [action];
  const { actionType, fields, white_channel } = looks[look];
  if (!on && choice[fields[0]] === undefined) return [action];
  const lightAction = { ...action, ...pickValues(choice, fields) };
  if (time) return [{ ...lightAction, actionType, white_channel }];
  return on ? [lightAction, { ...lightAction, act_type: 'color', actionType }] : [lightAction];
}

/** What the action sets, if its colour, brightness or temperature has not been chosen yet. */
export function missingLook(action: SceneAction) {
  const look = lookOf(action.actionType);
  return look && action[looks[look].fields[0]] === undefined ? look : undefined;
}

/**
 * The inverse of `switchActions`. For scenes pass all actions of a switch, for routines one action, which
 * must not be a "regulate" copy.
 */
export function toSwitchChoice(actions: readonly SceneAction[], dimming_steps = 5): SwitchChoice {
  const mainAction = actions.find(({ actionType }) => lookOf(actionType)) ?? actions[0];
  const level = actions.find(({ dimm_value }) => dimm_value !== undefined)?.dimm_value;
  const look = mainAction && lookOf(mainAction.actionType);
  return {
    on: !!actions[0]?.switch_state,
    ...(level !== undefined && { step: fromDimmVal(level, dimming_steps) }),
    ...(look && { look }),
    ...(mainAction && pickValues(mainAction, valueFields)),
  };
}

const lookOf = (actionType: SceneAction['actionType']) =>
  (Object.keys(looks) as (keyof typeof looks)[]).find(
    (look) => looks[look].actionType === actionType,
  );

export const curtainAction = (
  target: ActionTarget,
  curtain_action: CurtainDirection,
  time?: ScheduleTime,
): SceneAction => ({
  ...target,
  actionType: 'curtainAction',
  act_type: 'curtain',
  switch_appliance_id: null,
  switch_no: null,
  switch_state: time ? null : 0,
  curtain_action,
  type: 'curtain',
  schedule_scene_type: time ? 'curtain' : null,
  ...timeFields(time),
});

/** The actions with the blasters that these remotes have now. */
export const withCurrentBlasters = (
  actions: readonly SceneAction[],
  findRemote: (id: string) => IrAppliance | undefined,
): SceneAction[] =>
  actions.map((action) => {
    const { actionType, ir_appliance, ir_appliance_id } = action;
    const isOfRemote = actionType === 'irAction';
    const remote = isOfRemote && findRemote(ir_appliance || ir_appliance_id || '');
    const blaster = remote && blasterOf(remote);
    return blaster ? { ...action, UDid: blaster._id, device: blaster.wd_id } : action;
  });

/** Undefined for a remote without a blaster. */
export function remoteAction(
  remote: IrAppliance,
  on: boolean,
  time?: ScheduleTime,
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
    ...timeFields(time),
    ...(time && type === airConditionerType && { func: `POWER ${power}`, power_set: power }),
  };
}
