import { airConditionerType } from '../core/infrared/appliance-types';
import { HomeIndex } from '../core/homes/home-index';
import { fromDimmVal, toDimmVal } from '../core/devices/dimmer';
import { stripCachePrefix } from '../core/utils/record-ids';
import { describeAction, SentenceText } from '../core/utils/sentences';
import { CurtainDirection } from '../core/model/scene';
import { WorkflowAction } from '../core/model/workflow';

export type ActionType = WorkflowAction['type'];
export type RemoteKey = Extract<WorkflowAction, { type: 'ir' }>['ir_action'];

/** One thing that a trigger is to do, as far as it is chosen. */
export interface ActionPlan {
  type?: ActionType | undefined;
  /** Id of the room in which it is done. */
  room?: string | undefined;
  /** Own id of the switch, curtain, remote or scene. */
  target?: string | undefined;
  on: boolean;
  /** A dimmer's, from 1. */
  step: number;
  key?: RemoteKey | undefined;
  degrees: number;
  way?: CurtainDirection | undefined;
  heading: string;
  message: string;
  /** What the cloud has, as long as the user changes nothing. */
  stored?: WorkflowAction | undefined;
  isOpen: boolean;
}

export const temperatures = { min: 16, max: 30 };
export const longestText = 300;

/** Whatever belonged to another type of action is gone. */
export const newPlan = (room?: string, type?: ActionType): ActionPlan => ({
  type,
  room,
  on: false,
  step: 1,
  degrees: 22,
  heading: '',
  message: '',
  isOpen: true,
});

const stepsOf = (home: HomeIndex, id = '') => home.switches.get(id)?.dimming_steps ?? 5;

/** The room in which an action is done: that of its target now, or the recorded one when that is gone. */
function roomOf(stored: WorkflowAction, home: HomeIndex): string | undefined {
  if (!('room_id' in stored)) return undefined;
  const remote = stored.type === 'ir' ? home.remotes.get(stored.ir_appliance) : undefined;
  const room = remote ? remote.room_id?._id : home.roomOf.get(stored.device)?.room_id;
  return room ?? stored.room_id ?? undefined;
}

/** What the cloud has, ready to be shown and changed. */
export function planOf(stored: WorkflowAction, home: HomeIndex): ActionPlan {
  const { type } = stored;
  const room = roomOf(stored, home);
  const plan = { ...newPlan(room, type), stored, isOpen: false };
  switch (type) {
    case 'switch':
    case 'regulate': {
      const { switch_value: value, switch_appliance } = stored;
      const target = stripCachePrefix(switch_appliance ?? '');
      if (!value) return { ...plan, target, type: 'switch' };
      const step = fromDimmVal(value, stepsOf(home, target));
      return { ...plan, target, on: true, step, type: value > 1 ? 'regulate' : type };
    }
    case 'ir': {
      const { ir_appliance, ir_action, ir_action_value } = stored;
      return {
        ...plan,
        target: ir_appliance,
        key: ir_action,
        degrees: ir_action_value ?? plan.degrees,
      };
    }
    case 'curtain':
      return { ...plan, target: stored.device, way: stored.curtain_action };
    case 'notification': {
      const { notification_heading: heading, notification_message: message } = stored;
      return { ...plan, heading, message };
    }
    case 'scene':
      return { ...plan, target: stored.scene_id };
    default:
      return plan;
  }
}

/** What can be chosen in the plan's room for its type of action. */
export function targetsOf(
  { type, room }: Pick<ActionPlan, 'type' | 'room'>,
  { switches, curtains, remotes, scenes, roomOf }: HomeIndex,
): { id: string; name: string }[] {
  const isHere = (device: string) => roomOf.get(device)?.room_id === room;
  switch (type) {
    case 'switch':
    case 'regulate':
      return [...switches]
        .filter(([, { UDid }]) => isHere(UDid))
        .filter(([, { switch_type }]) => type === 'switch' || switch_type === 'regulator')
        .map(([id, { name = '' }]) => ({ id, name }));
    case 'curtain':
      return [...curtains]
        .filter(([id]) => isHere(id))
        .map(([id, { device_name: name }]) => ({ id, name }));
    case 'ir':
      return [...remotes]
        .filter(([, remote]) => remote.type === airConditionerType && remote.room_id?._id === room)
        .map(([id, { name }]) => ({ id, name }));
    case 'scene':
      return [...scenes].flatMap(([id, { sceneName: name }]) => (name ? { id, name } : []));
    default:
      return [];
  }
}

/** Whether it says all that has to be done. */
export function isComplete({ type, target, key, way, heading, message, stored }: ActionPlan) {
  if (stored) return true;
  if (type === 'notification') return !!heading.trim() && !!message.trim();
  return !!target && (type !== 'ir' || !!key) && (type !== 'curtain' || !!way);
}

/** The remote whose keys nobody sends any more. */
export const unpairedRemote = ({ type, target = '' }: ActionPlan, { remotes }: HomeIndex) => {
  const remote = type === 'ir' ? remotes.get(target) : undefined;
  return remote?.paired_ud?._id ? undefined : remote;
};

/** What the cloud is to keep; what the user has not changed goes back as it came. */
export function actionOf(plan: ActionPlan, home: HomeIndex, home_id: string): WorkflowAction {
  const { type, target = '', room = null, stored, on, step, key, degrees, way } = plan;
  const blaster = home.remotes.get(target)?.paired_ud?._id;
  if (stored) {
    const isIn = (place: string | null) => place ?? 'others';
    const moved = 'room_id' in stored && isIn(room) !== isIn(stored.room_id) && { room_id: room };
    const paired = stored.type === 'ir' && blaster && { device: blaster };
    return moved || paired ? { ...stored, ...moved, ...paired } : stored;
  }
  switch (type) {
    case 'switch':
    case 'regulate': {
      const { _id, switch_no, UDid } = home.switches.get(target)!;
      const level = toDimmVal(step, stepsOf(home, target));
      return {
        type,
        switch_no,
        switch_value: type === 'regulate' ? level : Number(on),
        switch_appliance: _id,
        device: UDid,
        room_id: room,
      };
    }
    case 'ir':
      return {
        type,
        ir_action: key!,
        ir_action_value: key === 'temp' ? degrees : null,
        ir_appliance: home.remotes.get(target)!._id,
        device: blaster ?? '',
        room_id: room,
      };
    case 'curtain':
      return { type, device: target, room_id: room, curtain_action: way! };
    case 'notification': {
      const { heading: notification_heading, message: notification_message } = plan;
      return { type, notification_heading, notification_message, home_id };
    }
    default: {
      const { sceneName = '' } = home.scenes.get(target) ?? {};
      return { type: 'scene', scene_id: target, sceneName };
    }
  }
}

/** How a thing that is no longer in the home is called. */
interface Names {
  room?: string | undefined;
  target?: string | undefined;
}

/** Whether what the plan acts on is no longer in the home. */
export const isGone = (
  { type, target = '' }: ActionPlan,
  { switches, curtains, remotes, scenes }: HomeIndex,
) =>
  !!type &&
  type !== 'notification' &&
  ![switches, curtains, remotes, scenes].some((known) => known.has(target));

/** The plan as a sentence; undefined when what it acts on is gone and nobody knows its name. */
export function planText(
  plan: ActionPlan,
  { rooms, switches, curtains, remotes, scenes }: HomeIndex,
  names: Names = {},
): SentenceText | undefined {
  const { type, target = '', room = '', stored } = plan;
  if (!type) return undefined;
  const called = names.target;
  const app = switches.get(target) ?? remotes.get(target) ?? (called && { name: called });
  const curtain = curtains.get(target);
  const recorded = stored?.type === 'scene' ? stored.sceneName : undefined;
  const sceneName = scenes.get(target)?.sceneName ?? called ?? recorded;
  if (type !== 'notification' && !app && !curtain && !sceneName) return undefined;
  const room_name = rooms.get(room)?.room_name ?? names.room;
  return describeAction({
    type,
    ...(room_name && { room: { room_name } }),
    ...(app && { app: { name: app.name ?? '' } }),
    ...(curtain && { curtain }),
    ...(sceneName && { scene: { sceneName } }),
    switch_value: Number(plan.on),
    sw_dimm: plan.step,
    ir_action: plan.key ?? '',
    ir_action_value: plan.degrees,
    curtain_action: plan.way ?? '',
    notification_heading: plan.heading,
  });
}
