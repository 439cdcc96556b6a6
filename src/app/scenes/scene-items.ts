import { isCurtain, RoomEntry } from '../core/homes/home-index';
import {
  toSwitchChoice,
  curtainAction,
  ActionTarget,
  ScheduleTime,
  missingLook,
  remoteAction,
  switchActions,
  SwitchChoice,
} from '../core/automation/scene-actions';
import { actionsByTarget } from '../core/automation/scenes';
import { stripCachePrefix } from '../core/utils/record-ids';
import { toHHmm, parseHHmm } from '../core/utils/time';
import { SwitchAppliance } from '../core/model/device';
import { IrAppliance } from '../core/model/infrared';
import { SceneAction } from '../core/model/scene';

/** What an item does; `on` also means an open curtain. In a routine `time` says when: "07:05". */
export type ItemSetting = SwitchChoice & { time?: string };

/** The user's choice for an item: one setting in a scene, one or more in a routine. */
export interface ItemChoice {
  isIncluded: boolean;
  settings: readonly ItemSetting[];
}

/** A switch, curtain or remote that a scene can include. */
export interface SceneItem {
  kind: keyof ActionsByTarget;
  id: string;
  name: string;
  /** Only for switches. */
  switchAppliance?: SwitchAppliance;
  /** Only for remotes. */
  remote?: IrAppliance;
  toActions: (setting: ItemSetting, time?: ScheduleTime) => SceneAction[];
}

export interface SceneRoom {
  id: string;
  /** Empty for devices without a room. */
  name: string;
  devices: { name: string; isCurtainDriver: boolean; items: SceneItem[] }[];
  remotes: SceneItem[];
}

type ActionsByTarget = ReturnType<typeof actionsByTarget>;

/** Groups devices and remotes by room; rooms that have only remotes come last. */
export function toSceneRooms(
  rooms: readonly RoomEntry[],
  remotes: readonly IrAppliance[] = [],
): SceneRoom[] {
  const sceneRooms = rooms.map(({ room_id: id, room_name: name = '', devices }): SceneRoom => ({
    id,
    name,
    devices: devices.map((device) => {
      const { _id: UDid, wd_id, device_name, device_type, switch_appliances = [] } = device;
      const target: ActionTarget = { UDid, device: wd_id, room_id: id === 'others' ? null : id };
      const switches = switch_appliances.map((appliance) => switchItem(target, appliance));
      const items = isCurtain(device) ? [curtainItem(target, device_name), ...switches] : switches;
      return { name: device_name, isCurtainDriver: device_type === 'CURTAIN_DRIVER', items };
    }),
    remotes: [],
  }));
  for (const remote of remotes) {
    const { _id: id, name } = remote.room_id ?? {};
    if (!id) continue;
    let room = sceneRooms.find((sceneRoom) => sceneRoom.id === id);
    if (!room) sceneRooms.push((room = { id, name: name ?? '', devices: [], remotes: [] }));
    room.remotes.push(remoteItem(remote));
  }
  return sceneRooms;
}

const switchItem = (target: ActionTarget, switchAppliance: SwitchAppliance): SceneItem => ({
  kind: 'switches',
  id: stripCachePrefix(switchAppliance._id),
  name: switchAppliance.name ?? '',
  switchAppliance,
  toActions: (setting, time) => switchActions(target, switchAppliance, setting, time),
});

const curtainItem = (target: ActionTarget, name: string): SceneItem => ({
  kind: 'curtains',
  id: target.UDid,
  name,
  toActions: ({ on }, time) => [curtainAction(target, on ? 'cart_up' : 'cart_down', time)],
});

const remoteItem = (remote: IrAppliance): SceneItem => ({
  kind: 'remotes',
  id: remote._id,
  name: remote.name,
  remote,
  toActions: ({ on }, time) => [remoteAction(remote, on, time) ?? []].flat(),
});

export const itemsIn = ({ devices, remotes }: SceneRoom) => [
  ...devices.flatMap(({ items }) => items),
  ...remotes,
];

/** The setting of a newly included item, as the screen already shows it. */
export const defaultSetting = (
  { kind, switchAppliance }: SceneItem,
  startTime: string,
): ItemSetting => ({
  on: kind !== 'switches' || !!startTime,
  ...(switchAppliance?.switch_type === 'regulator' && { step: 1 }),
  ...(startTime && { time: startTime }),
});

/** The recorded choice for an item; undefined if it is not included. */
export function recordedChoice(
  { kind, id, switchAppliance }: SceneItem,
  recorded: ActionsByTarget,
  isRoutine: boolean,
): ItemChoice | undefined {
  const actions = recorded[kind].get(id);
  if (!actions) return undefined;
  const toSetting = (itemActions: SceneAction[]): ItemSetting => {
    if (kind === 'switches') return toSwitchChoice(itemActions, switchAppliance?.dimming_steps);
    const { curtain_action, ir_action } = itemActions[0]!;
    return { on: curtain_action !== 'cart_down' && ir_action !== 'POWER_OFF' };
  };
  if (!isRoutine) return { isIncluded: true, settings: [toSetting(actions)] };
  const settings = actions
    .filter(({ act_type }) => act_type !== 'regulate')
    .map((action) => ({ time: timeOf(action), ...toSetting([action]) }));
  return { isIncluded: true, settings };
}

/** When the start of a routine moves, the actions that ran at the old start move with it. */
export const moveWithStart = (actions: readonly SceneAction[], from: string, to: string) =>
  from === to
    ? [...actions]
    : actions.map((action) => (timeOf(action) === from ? { ...action, ...parseHHmm(to) } : action));

export const timeOf = ({ hour = 0, mins = 0 }: Pick<SceneAction, 'hour' | 'mins'>) =>
  toHHmm({ hour, mins });

export interface ItemActions {
  name?: string;
  room?: string;
  actions: SceneAction[];
}

/** Builds the actions of all included items, in the order in which the cloud stores them. */
export function buildItemActions(
  rooms: readonly SceneRoom[],
  choiceFor: (item: SceneItem) => ItemChoice | undefined,
  days?: number[],
): ItemActions[] {
  const itemActions = rooms.flatMap((room) => {
    const { remotes } = room;
    const items = days ? itemsIn(room) : [...remotes, ...itemsIn({ ...room, remotes: [] })];
    return items.map((item) => {
      const { isIncluded = false, settings = [] } = choiceFor(item) ?? {};
      const actions = settings.flatMap(({ time, ...setting }) =>
        item.toActions(setting, days && time ? { ...parseHHmm(time), days } : undefined),
      );
      return { name: item.name, room: room.name, actions: isIncluded ? actions : [] };
    });
  });
  return itemActions.filter(({ actions }) => actions.length);
}

/** The first item with an action before the routine's start time. */
export const findTooEarly = (itemActions: readonly ItemActions[], start: string) =>
  itemActions.find(({ actions }) => actions.some((action) => timeOf(action) < start));

/** The last light whose colour, brightness or temperature is still to be chosen. */
export const findMissingLook = (itemActions: readonly ItemActions[]) =>
  itemActions
    .flatMap(({ actions, ...item }) =>
      actions.map((action) => ({ ...item, look: missingLook(action) })),
    )
    .findLast(({ look }) => look);
