import { computed, inject } from '@angular/core';
import { homeIndex, roomEntries, RoomEntry } from '../core/homes/home-index';
import { IrAppliance } from '../core/model/infrared';
import { NamedScene } from '../core/model/scene';
import { reading } from '../core/pages/reading';
import { DataService } from '../core/rest/data.service';
import { LocalService } from '../core/storage/local.service';

export type WorkflowHome = ReturnType<typeof workflowHome>;

/** All that workflows of the current home can watch and act on; what is known already is shown at once. */
export function workflowHome(known: { my_sboards: RoomEntry[]; scenes: NamedScene[] }) {
  const ds = inject(DataService);
  const id = inject(LocalService).getCurrentHome() ?? '';

  const devices = reading<RoomEntry[]>((ok, err) =>
    ds.getSboards(id, (list) => ok(roomEntries(list)), err, false, 'room,swappliance,wubodevice'),
  );
  const remotes = reading<IrAppliance[]>((ok, err) =>
    ds.getIrAppliances(id, ({ appliances }) => ok(appliances), err),
  );
  const scenes = reading<NamedScene[]>((ok, err) =>
    ds.getAllScenes(id, (all) => ok(all.scenes), err, true),
  );
  if (known.my_sboards.length) devices.value.set(known.my_sboards);
  if (known.scenes.length) scenes.value.set(known.scenes);
  const lists = [devices, remotes, scenes];

  return {
    id,
    index: computed(() => homeIndex(devices.value() ?? [], remotes.value(), scenes.value())),
    /** A list that is still to come, or has failed. */
    missing: computed(() => lists.find(({ value }) => value() === undefined)),
    load: () => lists.forEach((list) => list.load()),
  };
}
