import { inject } from '@angular/core';
import { devicesOfHome } from '../core/devices/known-device';
import { ownId, withId } from '../core/help/own-id';
import { SwitchAppliance } from '../core/model/device';
import { DataService } from '../core/rest/data.service';
import { LocalService } from '../core/storage/local.service';
import { answerOf } from '../core/requests';

type Records = SwitchAppliance[];

/** Finds the record of a switch by what a tag says of it; undefined when nobody knows it. */
export function taggedSwitch() {
  const ds = inject(DataService);
  const local = inject(LocalService);

  const inRoom = (room: string, cacheFirst: boolean) =>
    answerOf<Records>((ok, err) =>
      ds.getSwitchesInRoom(room, ({ switchAppliances }) => ok(switchAppliances), err, cacheFirst),
    );
  /** Devices without a room are in no room's list. */
  const inHome = () =>
    answerOf<Records>((ok, err) =>
      ds.getSboards(
        local.getCurrentHome() ?? '',
        (list) => ok(devicesOfHome(list).flatMap(({ switches }) => switches)),
        err,
        false,
        'wubodevice,swappliance,room',
      ),
    );

  return async (id: string, room: string | null | undefined) => {
    const named = (records?: Records) =>
      withId(records, '_id').find(({ _id }) => ownId(_id) === id);
    if (!room) return named(await inHome());
    // The cache may be older than the switch.
    return named(await inRoom(room, true)) ?? named(await inRoom(room, false));
  };
}
