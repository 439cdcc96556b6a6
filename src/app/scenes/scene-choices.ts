import { computed, inject, signal } from '@angular/core';
import { actionsByTarget } from '../core/automation/scenes';
import { getSwitchesListFromRoomFormat } from '../core/help/devices';
import { remoteId } from '../core/help/own-id';
import { RoomsDeviceList } from '../core/model/device';
import { IrAppliances } from '../core/model/infrared';
import { SceneRecord } from '../core/model/scene';
import { reading } from '../core/pages/reading';
import { DataService } from '../core/rest/data.service';
import { Choice, Item, itemsIn, partsOf, plannedRooms, recordedChoice } from './scene-plan';

export type SceneChoices = ReturnType<typeof sceneChoices>;

/**
 * What can take part in a scene or routine, and what was chosen so far. Whatever the user has not
 * touched stays as `record` says, also remotes that are not known yet.
 */
export function sceneChoices(
  home: string,
  { start, days, record }: { start: string; days: number[]; record?: SceneRecord | undefined },
) {
  const ds = inject(DataService);
  const recordedActions = signal(record?.actions ?? []);
  const recorded = computed(() => actionsByTarget(recordedActions()));
  const changes = signal<ReadonlyMap<string, Choice>>(new Map());
  const keyOf = ({ kind, id }: Item) => `${kind} ${id}`;

  const remotes = reading<IrAppliances>((ok, err) => ds.getIrAppliances(home, ok, err));
  const devices = reading<RoomsDeviceList>((ok, err) =>
    ds.getSboards(
      home,
      (list) => {
        ok(list);
        remotes.load();
      },
      err,
      false,
      'room,swappliance',
    ),
  );
  const rooms = computed(() => {
    const list = devices.value();
    return list
      ? plannedRooms(getSwitchesListFromRoomFormat(list), remotes.value()?.appliances)
      : [];
  });
  const known = computed(() => {
    const items = rooms().flatMap(itemsIn);
    return new Map(items.map((item) => [keyOf(item), recordedChoice(item, recorded(), !!start)]));
  });
  const choiceFor = (item: Item) => changes().get(keyOf(item)) ?? known().get(keyOf(item));

  /** The recorded actions of remotes that nobody can see here: the list is missing, or they have no room. */
  const unseen = () => {
    const appliances = remotes.value()?.appliances;
    const isHidden = (id: string) =>
      appliances?.some((remote) => remoteId(remote) === id && !remote.room_id?._id) ?? true;
    return [...recorded().remotes]
      .filter(([id]) => isHidden(id))
      .map(([, actions]) => ({
        actions: start ? actions.map((action) => ({ ...action, days })) : actions,
      }));
  };

  return {
    /** A routine's, "07:05"; a scene has none. */
    start,
    rooms,
    /** How far the lists are, the one behind the other. */
    reading: computed(() => (devices.state() === 'read' ? remotes : devices)),
    isReady: computed(() => devices.state() === 'read'),
    load: () => devices.load(),
    choiceFor,
    choose: (item: Item, choice: Choice) =>
      changes.update((known) => new Map(known).set(keyOf(item), choice)),
    parts: () => {
      // The record may have been read again.
      recordedActions.set(record?.actions ?? []);
      return [...partsOf(rooms(), choiceFor, start ? days : undefined), ...unseen()];
    },
  };
}
