/*
 * Turns the id from a tag into a switch record by asking the held records, then the current home,
 * then the tag's room. The outer function injects its services and so needs an injection context;
 * the function it returns can be called later.
 */
import { inject } from '@angular/core';
import { devicesOfHome } from '../core/devices/listed-device';
import { stripCachePrefix, filterWithId } from '../core/utils/record-ids';
import { HomeRecords } from '../core/homes/home-records';
import { SwitchAppliance } from '../core/model/device';
import { answerOf } from '../core/requests';
import { DataService } from '../core/rest/data.service';
import { LocalService } from '../core/storage/local.service';

/**
 * Finds a tagged switch. It may have moved since the tag was written, so its room is only used to
 * look in the user's other homes.
 */
export function taggedSwitchFinder() {
  const ds = inject(DataService);
  const local = inject(LocalService);
  const records = inject(HomeRecords);

  const loadFromHome = () =>
    answerOf<SwitchAppliance[]>((ok, err) =>
      ds.getSboards(
        local.getCurrentHome() ?? '',
        (list) => ok(devicesOfHome(list).flatMap(({ switches }) => switches)),
        err,
        false,
        'wubodevice,swappliance,room',
      ),
    );
  const loadFromRoom = (room: string) =>
    answerOf<SwitchAppliance[]>((ok, err) =>
      ds.getSwitchesInRoom(room, ({ switchAppliances }) => ok(switchAppliances), err, false),
    );

  return async (id: string, room: string | null | undefined) => {
    // Ids in the lists lose their cache prefix before the comparison, so `id` must come without
    // one.
    const findTagged = (all?: SwitchAppliance[]) =>
      filterWithId(all, '_id').find(({ _id }) => stripCachePrefix(_id) === id);
    // Each `??` goes on only if nothing was found so far, so a known switch costs no request.
    // Without a room the last one is skipped.
    return (
      records.find('switches', id) ??
      findTagged(await loadFromHome()) ??
      (room ? findTagged(await loadFromRoom(room)) : undefined)
    );
  };
}
