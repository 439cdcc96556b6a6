import { computed, Signal, signal } from '@angular/core';
import { actionsByTarget } from '../core/automation/scenes';
import { getSwitchesListFromRoomFormat } from '../core/utils/devices';
import { homeRecords } from '../core/homes/home-records';
import { SceneAction } from '../core/model/scene';
import {
  Choice,
  Item,
  itemsIn,
  partsOf,
  PlannedRoom,
  plannedRooms,
  recordedChoice,
} from './scene-plan';

export type SceneChoices = ReturnType<typeof sceneChoices>;

/** When a routine starts, "07:05", and its days; a scene has no such thing. */
interface Timing {
  start: string;
  days: number[];
}

/**
 * What can take part in a scene or routine, and what was chosen so far. Whatever the user has not
 * touched stays as it is recorded, also remotes that are not known yet.
 */
export function sceneChoices(
  timing: Signal<Timing>,
  recordedActions: () => readonly SceneAction[] | undefined,
) {
  const { devices, remotes } = homeRecords(['scenes', 'devices', 'remotes']);
  const start = computed(() => timing().start);
  const recorded = computed(() => actionsByTarget(recordedActions() ?? []));
  const changes = signal<ReadonlyMap<string, Choice>>(new Map());
  const keyOf = ({ kind, id }: Item) => `${kind} ${id}`;

  const rooms = computed(() => {
    const list = devices.value();
    return list
      ? plannedRooms(getSwitchesListFromRoomFormat(list), remotes.value()?.appliances)
      : [];
  });
  const known = computed(() => {
    const items = rooms().flatMap(itemsIn);
    return new Map(items.map((item) => [keyOf(item), recordedChoice(item, recorded(), !!start())]));
  });
  const choiceFor = (item: Item) => changes().get(keyOf(item)) ?? known().get(keyOf(item));

  /** The recorded actions of remotes that nobody can see here: the list is missing, or they have no room. */
  const unseen = () => {
    const appliances = remotes.value()?.appliances;
    const isHidden = (id: string) =>
      appliances?.some((remote) => remote._id === id && !remote.room_id?._id) ?? true;
    const { days } = timing();
    return [...recorded().remotes]
      .filter(([id]) => isHidden(id))
      .map(([, actions]) => ({
        actions: start() ? actions.map((action) => ({ ...action, days })) : actions,
      }));
  };

  return {
    start,
    rooms,
    /** The list that nobody knows yet. */
    missing: computed(() => [devices, remotes].find(({ value }) => !value())),
    isReady: computed(() => !!devices.value()),
    choiceFor,
    /** The names of all that takes part in a room. */
    chosenIn: (room: PlannedRoom) =>
      itemsIn(room).flatMap((item) => (choiceFor(item)?.chosen ? item.name || [] : [])),
    choose: (item: Item, choice: Choice) =>
      changes.update((known) => new Map(known).set(keyOf(item), choice)),
    parts: () => [...partsOf(rooms(), choiceFor, start() ? timing().days : undefined), ...unseen()],
  };
}
