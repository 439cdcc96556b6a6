import { inject } from '@angular/core';
import { devicesOfHome } from '../core/devices/listed-device';
import { stripCachePrefix } from '../core/utils/record-ids';
import { GroupControl, SwitchAppliance } from '../core/model/device';
import { DataService } from '../core/rest/data.service';
import { LocalService } from '../core/storage/local.service';

/**
 * Reads a light or a group again before a whole list of it is stored: another phone may have added to
 * it. When that fails, or the cloud no longer has it, what is known here counts.
 */
export function newestRecord() {
  const ds = inject(DataService).background;
  const home = inject(LocalService).getCurrentHome() ?? '';
  return {
    ofLight(light: SwitchAppliance, then: (light: SwitchAppliance) => void) {
      const same = ({ _id }: SwitchAppliance) =>
        stripCachePrefix(_id) === stripCachePrefix(light._id);
      ds.getSboards(
        home,
        (list) =>
          then(devicesOfHome(list).flatMap(({ switches }) => switches.filter(same))[0] ?? light),
        () => then(light),
        false,
        'swappliance',
      );
    },
    ofGroup(group: GroupControl, then: (group: GroupControl) => void) {
      ds.getGroupControls(
        home,
        (groups) => then(groups.find(({ _id }) => _id === group._id) ?? group),
        () => then(group),
      );
    },
  };
}
