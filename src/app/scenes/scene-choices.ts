import { computed, Signal, signal } from '@angular/core';
import { actionsByTarget } from '../core/automation/scenes';
import { getSwitchesListFromRoomFormat } from '../core/utils/devices';
import { homeRecords } from '../core/homes/home-records';
import { IrAppliance } from '../core/model/infrared';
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

/** The start time ("07:05") and days of a routine; `startTime` is empty for a scene. */
interface Timing {
  startTime: string;
  days: number[];
}

/**
 * The appliances that a scene or routine can include, and the user's choices. Untouched ones keep
 * their recorded actions, even if the home's lists are not loaded.
 */
export function sceneChoices(
  timing: Signal<Timing>,
  recordedActions: () => readonly SceneAction[] | undefined,
) {
  const records = homeRecords(['scenes', 'devices', 'remotes']);
  const { devices, remotes } = records;
  const startTime = computed(() => timing().startTime);
  const recordedByTarget = computed(() => actionsByTarget(recordedActions() ?? []));
  const changedChoices = signal<ReadonlyMap<string, ItemChoice>>(new Map());
  const keyOf = ({ kind, id }: Pick<SceneItem, 'kind' | 'id'>) => `${kind} ${id}`;

  /** A remote whose blaster was removed keeps the one that its recorded actions name. */
  const withBlaster = (remote: IrAppliance): IrAppliance => {
    const [action] = recordedByTarget().remotes.get(remote._id) ?? [];
    const { _id, wd_id } = remote.paired_ud ?? {};
    if (!action || (_id && wd_id)) return remote;
    return { ...remote, paired_ud: { _id: action.UDid, wd_id: action.device } };
  };
  const rooms = computed(() => {
    const list = devices.value();
    return list
      ? toSceneRooms(
          getSwitchesListFromRoomFormat(list),
          remotes.value()?.appliances.map(withBlaster),
        )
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

  /**
   * The recorded actions of what is not offered, such as a device that this phone does not know yet; without
   * those whose target is known to have left the home.
   */
  const hiddenActions = () => {
    const offered = new Set(rooms().flatMap(itemsIn).map(keyOf));
    const { days } = timing();
    return Object.entries(recordedByTarget()).flatMap(([name, targets]) => {
      const kind = name as SceneItem['kind'];
      return [...targets]
        .filter(([id]) => !offered.has(keyOf({ kind, id })) && !isGone(kind, id))
        .map(([, actions]) => ({
          actions: startTime() ? actions.map((action) => ({ ...action, days })) : actions,
        }));
    });
  };
  // A device list that is older than the scene may lack a new device.
  const isGone = (kind: SceneItem['kind'], id: string) =>
    records.isGone(kind === 'curtains' ? 'devices' : kind, id, records.asOfMs.scenes);

  return {
    startTime,
    rooms,
    /** The first list that is not loaded yet. */
    missingList: computed(() => [devices, remotes].find(({ value }) => !value())),
    isReady: computed(() => !!devices.value()),
    choiceFor,
    chosenNames: (room: SceneRoom) =>
      itemsIn(room).flatMap((item) => (choiceFor(item)?.isIncluded ? item.name || [] : [])),
    choose: (item: SceneItem, choice: ItemChoice) =>
      changedChoices.update((choices) => new Map(choices).set(keyOf(item), choice)),
    itemActions: () => [
      ...buildItemActions(rooms(), choiceFor, startTime() ? timing().days : undefined),
      ...hiddenActions(),
    ],
  };
}
