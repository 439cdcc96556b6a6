import { computed, Signal, signal } from '@angular/core';
import { actionsByTarget } from '../core/automation/scenes';
import { getSwitchesListFromRoomFormat } from '../core/utils/devices';
import { homeRecords } from '../core/homes/home-records';
import { SceneAction } from '../core/model/scene';
import {
  ItemChoice,
  SceneItem,
  itemsIn,
  buildItemActions,
  SceneRoom,
  toSceneRooms,
  recordedChoice,
} from './scene-items';

export type SceneChoices = ReturnType<typeof sceneChoices>;

/** When a routine starts, "07:05", and its days; a scene has no such thing. */
interface Timing {
  startTime: string;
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
  const startTime = computed(() => timing().startTime);
  const recordedByTarget = computed(() => actionsByTarget(recordedActions() ?? []));
  const changedChoices = signal<ReadonlyMap<string, ItemChoice>>(new Map());
  const keyOf = ({ kind, id }: SceneItem) => `${kind} ${id}`;

  const rooms = computed(() => {
    const list = devices.value();
    return list
      ? toSceneRooms(getSwitchesListFromRoomFormat(list), remotes.value()?.appliances)
      : [];
  });
  const recordedChoices = computed(() => {
    const items = rooms().flatMap(itemsIn);
    return new Map(
      items.map((item) => [keyOf(item), recordedChoice(item, recordedByTarget(), !!startTime())]),
    );
  });
  const choiceFor = (item: SceneItem) =>
    changedChoices().get(keyOf(item)) ?? recordedChoices().get(keyOf(item));

  /** The recorded actions of remotes that nobody can see here: the list is missing, or they have no room. */
  const hiddenRemoteActions = () => {
    const appliances = remotes.value()?.appliances;
    const isHidden = (id: string) =>
      appliances?.some((remote) => remote._id === id && !remote.room_id?._id) ?? true;
    const { days } = timing();
    return [...recordedByTarget().remotes]
      .filter(([id]) => isHidden(id))
      .map(([, actions]) => ({
        actions: startTime() ? actions.map((action) => ({ ...action, days })) : actions,
      }));
  };

  return {
    start: startTime,
    rooms,
    /** The list that nobody knows yet. */
    missingList: computed(() => [devices, remotes].find(({ value }) => !value())),
    isReady: computed(() => !!devices.value()),
    choiceFor,
    /** The names of all that takes part in a room. */
    chosenNames: (room: SceneRoom) =>
      itemsIn(room).flatMap((item) => (choiceFor(item)?.isIncluded ? item.name || [] : [])),
    choose: (item: SceneItem, choice: ItemChoice) =>
      changedChoices.update((known) => new Map(known).set(keyOf(item), choice)),
    itemActions: () => [
      ...buildItemActions(rooms(), choiceFor, startTime() ? timing().days : undefined),
      ...hiddenRemoteActions(),
    ],
  };
}
