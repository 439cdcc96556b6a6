import { isCurtain, RoomEntry } from '../core/homes/home-index';
import {
  choiceOf,
  curtainAction,
  Doer,
  Due,
  lacksLook,
  remoteAction,
  switchActions,
  SwitchChoice,
} from '../core/automation/scene-actions';
import { actionsByTarget } from '../core/automation/scenes';
import { ownId } from '../core/utils/record-ids';
import { clockText, clockTime } from '../core/utils/time';
import { SwitchAppliance } from '../core/model/device';
import { IrAppliance } from '../core/model/infrared';
import { SceneAction } from '../core/model/scene';

/** Something that an item does: on stands for an open curtain, too. A routine says when: "07:05". */
export type Deed = SwitchChoice & { time?: string };

/** What was chosen for an item: in a scene one deed, in a routine one or several. */
export interface Choice {
  chosen: boolean;
  deeds: readonly Deed[];
}

/** A switch, a curtain or a remote that can take part. */
export interface Item {
  kind: keyof Recorded;
  id: string;
  name: string;
  /** Of a switch. */
  output?: SwitchAppliance;
  actionsOf: (deed: Deed, due?: Due) => SceneAction[];
}

export interface PlannedRoom {
  id: string;
  /** Devices outside rooms have none. */
  name: string;
  devices: { name: string; isDriver: boolean; items: Item[] }[];
  remotes: Item[];
}

type Recorded = ReturnType<typeof actionsByTarget>;

/** The rooms with all that can take part; a room that holds remotes alone comes behind the others. */
export function plannedRooms(
  rooms: readonly RoomEntry[],
  remotes: readonly IrAppliance[] = [],
): PlannedRoom[] {
  const planned = rooms.map(({ room_id: id, room_name: name = '', devices }): PlannedRoom => ({
    id,
    name,
    devices: devices.map((device) => {
      const { _id: UDid, wd_id, device_name, device_type, switch_appliances = [] } = device;
      const doer: Doer = { UDid, device: wd_id, room_id: id === 'others' ? null : id };
      const switches = switch_appliances.map((output) => switchItem(doer, output));
      const items = isCurtain(device) ? [curtainItem(doer, device_name), ...switches] : switches;
      return { name: device_name, isDriver: device_type === 'CURTAIN_DRIVER', items };
    }),
    remotes: [],
  }));
  for (const remote of remotes) {
    const { _id: id, name } = remote.room_id ?? {};
    if (!id) continue;
    let room = planned.find((one) => one.id === id);
    if (!room) planned.push((room = { id, name: name ?? '', devices: [], remotes: [] }));
    room.remotes.push(remoteItem(remote));
  }
  return planned;
}

const switchItem = (doer: Doer, output: SwitchAppliance): Item => ({
  kind: 'switches',
  id: ownId(output._id),
  name: output.name ?? '',
  output,
  actionsOf: (deed, due) => switchActions(doer, output, deed, due),
});

const curtainItem = (doer: Doer, name: string): Item => ({
  kind: 'curtains',
  id: doer.UDid,
  name,
  actionsOf: ({ on }, due) => [curtainAction(doer, on ? 'cart_up' : 'cart_down', due)],
});

const remoteItem = (remote: IrAppliance): Item => ({
  kind: 'remotes',
  id: remote._id,
  name: remote.name,
  actionsOf: ({ on }, due) => [remoteAction(remote, on, due) ?? []].flat(),
});

/** All that can take part in a room, its remotes last. */
export const itemsIn = ({ devices, remotes }: PlannedRoom) => [
  ...devices.flatMap(({ items }) => items),
  ...remotes,
];

/** What an item does that has just been chosen, in a routine from its start. What the screen shows, holds. */
export const newDeed = ({ kind, output }: Item, start: string): Deed => ({
  on: kind !== 'switches' || !!start,
  ...(output?.switch_type === 'regulator' && { step: 1 }),
  ...(start && { time: start }),
});

/** What a record says of an item; undefined when it takes no part. */
export function recordedChoice(
  { kind, id, output }: Item,
  recorded: Recorded,
  isRoutine: boolean,
): Choice | undefined {
  const actions = recorded[kind].get(id);
  if (!actions) return undefined;
  const deedOf = (own: SceneAction[]): Deed => {
    if (kind === 'switches') return choiceOf(own, output?.dimming_steps);
    const { curtain_action, ir_action } = own[0]!;
    return { on: curtain_action !== 'cart_down' && ir_action !== 'POWER_OFF' };
  };
  if (!isRoutine) return { chosen: true, deeds: [deedOf(actions)] };
  const deeds = actions
    .filter(({ act_type }) => act_type !== 'regulate')
    .map((action) => ({ time: timeOf(action), ...deedOf([action]) }));
  return { chosen: true, deeds };
}

export const timeOf = ({ hour = 0, mins = 0 }: Pick<SceneAction, 'hour' | 'mins'>) =>
  clockText({ hour, mins });

/** The actions of one item, and whose they are. */
interface Part {
  name?: string;
  room?: string;
  actions: SceneAction[];
}

/** The actions that come of the choices, in the order in which the cloud keeps them. */
export function partsOf(
  rooms: readonly PlannedRoom[],
  choiceFor: (item: Item) => Choice | undefined,
  days?: number[],
): Part[] {
  const parts = rooms.flatMap((room) => {
    const { remotes } = room;
    const items = days ? itemsIn(room) : [...remotes, ...itemsIn({ ...room, remotes: [] })];
    return items.map((item) => {
      const { chosen = false, deeds = [] } = choiceFor(item) ?? {};
      const actions = deeds.flatMap(({ time, ...deed }) =>
        item.actionsOf(deed, days && time ? { ...clockTime(time), days } : undefined),
      );
      return { name: item.name, room: room.name, actions: chosen ? actions : [] };
    });
  });
  return parts.filter(({ actions }) => actions.length);
}

/** The part that would do something before the routine starts. */
export const tooEarly = (parts: readonly Part[], start: string) =>
  parts.find(({ actions }) => actions.some((action) => timeOf(action) < start));

/** The part with a light whose look nobody has picked. */
export const unlit = (parts: readonly Part[]) =>
  parts.findLast(({ actions }) => actions.some(lacksLook));
