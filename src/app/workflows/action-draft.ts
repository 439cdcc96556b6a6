/*
 * Converts workflow actions to the flat draft that a form edits and back, and derives what the
 * form needs: the targets on offer, whether the draft is complete and a sentence that describes
 * it. Opening an action keeps the original in the draft, and while it is there, saving returns it
 * with at most a new room or blaster. Once it is cleared, the action is rebuilt from the form
 * values. The functions keep no state; the home index they are given serves to look up targets and
 * rooms.
 */
import { airConditionerType } from '../core/infrared/appliance-types';
import { HomeIndex } from '../core/homes/home-index';
import { fromDimmVal, toDimmVal } from '../core/devices/dimmer';
import { stripCachePrefix } from '../core/utils/record-ids';
import { describeAction, SentenceText } from '../core/utils/sentences';
import { CurtainDirection } from '../core/model/scene';
import { WorkflowAction } from '../core/model/workflow';

export type ActionType = WorkflowAction['type'];
export type IrAction = Extract<WorkflowAction, { type: 'ir' }>['ir_action'];

/** The form values of one action of a trigger. */
export interface ActionDraft {
  type?: ActionType | undefined;
  /** The room of the target. */
  roomId?: string | undefined;
  /** Id of the switch, curtain, remote or scene, without the cache prefix. */
  targetId?: string | undefined;
  /**
   * Counts for saving only with the type switch; a regulate action stores the level of its step
   * instead.
   */
  on: boolean;
  /** Step of a dimmer, from 1. */
  step: number;
  remoteKey?: IrAction | undefined;
  /**
   * Saved only together with the remote key temp; other keys store null.
   */
  temperature: number;
  curtainAction?: CurtainDirection | undefined;
  heading: string;
  message: string;
  /** The stored action, until the user changes it. */
  stored?: WorkflowAction | undefined;
  /**
   * True for a new action, false for one opened from storage.
   */
  isOpen: boolean;
}

export const temperatureRange = { min: 16, max: 30 };
export const maxTextLength = 300;

/** A new action, also used when the type changes: values of another type do not apply. */
export const newActionDraft = (roomId?: string, type?: ActionType): ActionDraft => ({
  type,
  roomId,
  on: false,
  step: 1,
  temperature: 22,
  heading: '',
  message: '',
  isOpen: true,
});

/**
 * Reading and writing a level must use the same count, or the step would shift on saving. Unknown
 * switches and those without a count get five steps.
 */
const dimmerStepsOf = (home: HomeIndex, id = '') => home.switches.get(id)?.dimming_steps ?? 5;

/** The current room of the action's target; the recorded one if the target is gone. */
function roomIdOf(stored: WorkflowAction, home: HomeIndex): string | undefined {
  if (!('room_id' in stored)) return undefined;
  // A remote has a room of its own, which takes precedence. If the remote is gone, the room of the
  // action's device, its blaster, is used instead.
  const remote = stored.type === 'ir' ? home.remotes.get(stored.ir_appliance) : undefined;
  const room = remote ? remote.room_id?._id : home.roomOf.get(stored.device)?.room_id;
  return room ?? stored.room_id ?? undefined;
}

export function toActionDraft(stored: WorkflowAction, home: HomeIndex): ActionDraft {
  const { type } = stored;
  const roomId = roomIdOf(stored, home);
  // The defaults fill the fields this type has no value for. Keeping the original lets an action
  // the user does not touch survive saving, even if the form cannot express it exactly.
  const draft = { ...newActionDraft(roomId, type), stored, isOpen: false };
  switch (type) {
    case 'switch':
    case 'regulate': {
      const { switch_value: value, switch_appliance } = stored;
      const targetId = stripCachePrefix(switch_appliance ?? '');
      // Zero means off, whatever type was stored: a regulate action with 0 opens as a switch that
      // is off, at step 1.
      if (!value) return { ...draft, targetId, type: 'switch' };
      const step = fromDimmVal(value, dimmerStepsOf(home, targetId));
      // A value of 1 is a plain on and keeps the type, while a larger one is a level: 20 on a
      // dimmer with five steps opens as regulate at step 1.
      return { ...draft, targetId, on: true, step, type: value > 1 ? 'regulate' : type };
    }
    // Keys without a number store null; the form then keeps its default of 22 degrees.
    case 'ir': {
      const { ir_appliance, ir_action, ir_action_value } = stored;
      return {
        ...draft,
        targetId: ir_appliance,
        remoteKey: ir_action,
        temperature: ir_action_value ?? draft.temperature,
      };
    }
    // A curtain is a device of its own, so the device id is also the target id.
    case 'curtain':
      return { ...draft, targetId: stored.device, curtainAction: stored.curtain_action };
    case 'notification': {
      const { notification_heading: heading, notification_message: message } = stored;
      return { ...draft, heading, message };
    }
    case 'scene':
      return { ...draft, targetId: stored.scene_id };
    default:
      return draft;
  }
}

/** The targets in the chosen room that support this type of action. */
export function targetsInRoom(
  { type, roomId }: Pick<ActionDraft, 'type' | 'roomId'>,
  { switches, curtains, remotes, scenes, roomOf }: HomeIndex,
): { id: string; name: string }[] {
  const isHere = (device: string) => roomOf.get(device)?.room_id === roomId;
  switch (type) {
    case 'switch':
    case 'regulate':
      // Any switch can be turned on or off, but only a regulator can be given a level.
      return [...switches]
        .filter(([, { UDid }]) => isHere(UDid))
        .filter(([, { switch_type }]) => type === 'switch' || switch_type === 'regulator')
        .map(([id, { name = '' }]) => ({ id, name }));
    case 'curtain':
      return [...curtains]
        .filter(([id]) => isHere(id))
        .map(([id, { device_name: name }]) => ({ id, name }));
    // Goes by the room of the remote itself, not that of its blaster, and offers air conditioners
    // only.
    case 'ir':
      return [...remotes]
        .filter(
          ([, remote]) => remote.type === airConditionerType && remote.room_id?._id === roomId,
        )
        .map(([id, { name }]) => ({ id, name }));
    case 'scene':
      // Scenes are not tied to a room, so the chosen room is ignored; scenes without a name are
      // left out.
      return [...scenes].flatMap(([id, { sceneName: name }]) => (name ? { id, name } : []));
    default:
      return [];
  }
}

export function isActionComplete({
  type,
  targetId,
  remoteKey,
  curtainAction,
  heading,
  message,
  stored,
}: ActionDraft) {
  // Passes even if the target is gone, so an old action does not keep the user from saving the
  // rest.
  if (stored) return true;
  if (type === 'notification') return !!heading.trim() && !!message.trim();
  return !!targetId && (type !== 'ir' || !!remoteKey) && (type !== 'curtain' || !!curtainAction);
}

/** The action's remote, if it is no longer paired with an infrared blaster. */
export const findUnpairedRemote = (
  { type, targetId = '' }: ActionDraft,
  { remotes }: HomeIndex,
) => {
  const remote = type === 'ir' ? remotes.get(targetId) : undefined;
  // A remote that is not in the home also gives undefined; only a known one without a blaster is
  // returned.
  return remote?.paired_ud?._id ? undefined : remote;
};

/** The action to store. An unchanged one is returned as it is, apart from a new room or blaster. */
export function toWorkflowAction(
  draft: ActionDraft,
  home: HomeIndex,
  home_id: string,
): WorkflowAction {
  const {
    type,
    targetId = '',
    roomId = null,
    stored,
    on,
    step,
    remoteKey,
    temperature,
    curtainAction,
  } = draft;
  const blaster = home.remotes.get(targetId)?.paired_ud?._id;
  if (stored) {
    // A device without a room is listed under others in the home but has null in an action.
    // Treating the two as equal avoids a change where nothing has moved.
    const roomOrOthers = (id: string | null) => id ?? 'others';
    const moved = 'room_id' in stored &&
      roomOrOthers(roomId) !== roomOrOthers(stored.room_id) && { room_id: roomId };
    // Set for any stored infrared action whose remote has a blaster, even the same one, so such an
    // action comes back as a copy, not as the same object.
    const paired = stored.type === 'ir' && blaster && { device: blaster };
    return moved || paired ? { ...stored, ...moved, ...paired } : stored;
  }
  switch (type) {
    case 'switch':
    case 'regulate': {
      // The target has to be in the home: an unknown id would throw here, so rebuild only drafts
      // whose target still exists.
      const { _id, switch_no, UDid } = home.switches.get(targetId)!;
      const level = toDimmVal(step, dimmerStepsOf(home, targetId));
      // For a dimmer with five steps, step 1 is stored as 20 and step 5 as 99; the type switch
      // stores 0 or 1.
      return {
        type,
        switch_no,
        switch_value: type === 'regulate' ? level : Number(on),
        switch_appliance: _id,
        device: UDid,
        room_id: roomId,
      };
    }
    case 'ir':
      return {
        type,
        ir_action: remoteKey!,
        ir_action_value: remoteKey === 'temp' ? temperature : null,
        ir_appliance: home.remotes.get(targetId)!._id,
        device: blaster ?? '',
        room_id: roomId,
      };
    case 'curtain':
      return { type, device: targetId, room_id: roomId, curtain_action: curtainAction! };
    case 'notification': {
      const { heading: notification_heading, message: notification_message } = draft;
      return { type, notification_heading, notification_message, home_id };
    }
    // A scene the home does not know is stored with an empty name.
    default: {
      const { sceneName = '' } = home.scenes.get(targetId) ?? {};
      return { type: 'scene', scene_id: targetId, sceneName };
    }
  }
}

/** Names to show if the room or target is no longer in the home. */
interface FallbackNames {
  room?: string | undefined;
  target?: string | undefined;
}

/**
 * Looks for the id in all four collections, whatever the type. Notifications and drafts without a
 * type have no target to lose, so they never count as gone.
 */
export const isTargetGone = (
  { type, targetId = '' }: ActionDraft,
  { switches, curtains, remotes, scenes }: HomeIndex,
) =>
  !!type &&
  type !== 'notification' &&
  ![switches, curtains, remotes, scenes].some((records) => records.has(targetId));

/** Describes the action; undefined if its target is gone and its name unknown. */
export function actionSentence(
  draft: ActionDraft,
  { rooms, switches, curtains, remotes, scenes }: HomeIndex,
  fallbackNames: FallbackNames = {},
): SentenceText | undefined {
  const { type, targetId = '', roomId = '', stored } = draft;
  if (!type) return undefined;
  const fallbackName = fallbackNames.target;
  const appliance =
    switches.get(targetId) ?? remotes.get(targetId) ?? (fallbackName && { name: fallbackName });
  const curtain = curtains.get(targetId);
  const storedName = stored?.type === 'scene' ? stored.sceneName : undefined;
  // The current name wins over the caller's fallback, and the name recorded in the action comes
  // last, so a deleted scene can still be described.
  const sceneName = scenes.get(targetId)?.sceneName ?? fallbackName ?? storedName;
  if (type !== 'notification' && !appliance && !curtain && !sceneName) return undefined;
  const room_name = rooms.get(roomId)?.room_name ?? fallbackNames.room;
  // Names that were not found are left out rather than passed as undefined. The dimmer gets the
  // step, not the stored level, so a fan at 20 is described as speed 1.
  return describeAction({
    type,
    ...(room_name && { room: { room_name } }),
    ...(appliance && { app: { name: appliance.name ?? '' } }),
    ...(curtain && { curtain }),
    ...(sceneName && { scene: { sceneName } }),
    switch_value: Number(draft.on),
    sw_dimm: draft.step,
    ir_action: draft.remoteKey ?? '',
    ir_action_value: draft.temperature,
    curtain_action: draft.curtainAction ?? '',
    notification_heading: draft.heading,
  });
}
