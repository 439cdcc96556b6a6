import { isCurtain, RoomEntry } from '../core/homes/home-index';
import {
  toSwitchChoice,
  curtainAction,
  ActionTarget,
  ScheduleTime,
  lacksLook,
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

/** Something that an item does: on stands for an open curtain, too. A routine says when: "07:05". */
export type ItemSetting = SwitchChoice & { time?: string };

/** What was chosen for an item: in a scene one deed, in a routine one or several. */
export interface ItemChoice {
  isIncluded: boolean;
  settings: readonly ItemSetting[];
}

/** A switch, a curtain or a remote that can take part. */
export interface SceneItem {
  kind: keyof ActionsByTarget;
  id: string;
  name: string;
  /** Of a switch. */
  switchAppliance?: SwitchAppliance;
  toActions: (setting: ItemSetting, time?: ScheduleTime) => SceneAction[];
}

export interface SceneRoom {
  id: string;
  /** Devices outside rooms have none. */
  name: string;
  devices: { name: string; isCurtainDriver: boolean; items: SceneItem[] }[];
  remotes: SceneItem[];
}

type ActionsByTarget = ReturnType<typeof actionsByTarget>;

/** The rooms with all that can take part; a room that holds remotes alone comes behind the others. */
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
      const switches = switch_appliances.map((output) => switchItem(target, output));
      const items = isCurtain(device) ? [curtainItem(target, device_name), ...switches] : switches;
      return { name: device_name, isCurtainDriver: device_type === 'CURTAIN_DRIVER', items };
    }),
    remotes: [],
  }));
  for (const remote of remotes) {
    const { _id: id, name } = remote.room_id ?? {};
    if (!id) continue;
    let room = sceneRooms.find((one) => one.id === id);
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
  toActions: ({ on }, time) => [remoteAction(remote, on, time) ?? []].flat(),
});

/** All that can take part in a room, its remotes last. */
export const itemsIn = ({ devices, remotes }: SceneRoom) => [
  ...devices.flatMap(({ items }) => items),
  ...remotes,
];

/** What an item does that has just been chosen, in a routine from its start. What the screen shows, holds. */
export const defaultSetting = (
  { kind, switchAppliance }: SceneItem,
  startTime: string,
): ItemSetting => ({
  on: kind !== 'switches' || !!startTime,
  ...(switchAppliance?.switch_type === 'regulator' && { step: 1 }),
  ...(startTime && { time: startTime }),
});

/** What a record says of an item; undefined when it takes no part. */
export function recordedChoice(
  { kind, id, switchAppliance }: SceneItem,
  recorded: ActionsByTarget,
  isRoutine: boolean,
): ItemChoice | undefined {
  const actions = recorded[kind].get(id);
  if (!actions) return undefined;
  const toSetting = (own: SceneAction[]): ItemSetting => {
    if (kind === 'switches') return toSwitchChoice(own, switchAppliance?.dimming_steps);
    const { curtain_action, ir_action } = own[0]!;
    return { on: curtain_action !== 'cart_down' && ir_action !== 'POWER_OFF' };
  };
  if (!isRoutine) return { isIncluded: true, settings: [toSetting(actions)] };
  const settings = actions
    .filter(({ act_type }) => act_type !== 'regulate')
    .map((action) => ({ time: timeOf(action), ...toSetting([action]) }));
  return { isIncluded: true, settings };
}

export const timeOf = ({ hour = 0, mins = 0 }: Pick<SceneAction, 'hour' | 'mins'>) =>
  toHHmm({ hour, mins });

/** The actions of one item, and whose they are. */
interface ItemActions {
  name?: string;
  room?: string;
  actions: SceneAction[];
}

/** The actions that come of the choices, in the order in which the cloud keeps them. */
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

/** The part that would do something before the routine starts. */
export const findTooEarly = (itemActions: readonly ItemActions[], start: string) =>
  itemActions.find(({ actions }) => actions.some((action) => timeOf(action) < start));

/** The part with a light whose look nobody has picked. */
export const findWithoutLook = (itemActions: readonly ItemActions[]) =>
  itemActions.findLast(({ actions }) => actions.some(lacksLook));
