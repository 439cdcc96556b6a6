import { inject } from '@angular/core';
import { devicesOfHome } from '../core/devices/listed-device';
import { stripCachePrefix, filterWithId } from '../core/utils/record-ids';
import { HomeRecords } from '../core/homes/home-records';
import { SwitchAppliance } from '../core/model/device';
import { answerOf } from '../core/requests';
import { DataService } from '../core/rest/data.service';
import { LocalService } from '../core/storage/local.service';

type Records = SwitchAppliance[];

/**
 * Finds the record of a switch by what a tag says of it; undefined when nobody knows it. It may have
 * moved since the tag was written: its room only helps when it belongs to another of the user's homes.
 */
export function taggedSwitchFinder() {
  const ds = inject(DataService);
  const local = inject(LocalService);
  const records = inject(HomeRecords);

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
  const inRoom = (room: string) =>
    answerOf<Records>((ok, err) =>
      ds.getSwitchesInRoom(room, ({ switchAppliances }) => ok(switchAppliances), err, false),
    );

  return async (id: string, room: string | null | undefined) => {
    const named = (all?: Records) =>
      filterWithId(all, '_id').find(({ _id }) => stripCachePrefix(_id) === id);
    return (
      records.find('switches', id) ??
      named(await inHome()) ??
      (room ? named(await inRoom(room)) : undefined)
    );
  };
}
