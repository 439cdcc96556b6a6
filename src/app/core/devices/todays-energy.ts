/*
 * Posts a query for the given devices and the current home, and merges the returned points into
 * the energy value held before.
 */
import { inject } from '@angular/core';
import { CloudData, cloudData } from '../pages/cloud-data';
import { DataService } from '../rest/data.service';
import { LocalService } from '../storage/local.service';
import { noEnergy, todaysEnergyQuery, TodaysEnergy, updateEnergy } from './energy';

/** The energy that these devices have used since midnight. */
export function todaysEnergy(devices: () => string[]): CloudData<TodaysEnergy> {
  const ds = inject(DataService).background;
  const local = inject(LocalService);
  const energy: CloudData<TodaysEnergy> = cloudData((ok, err) => {
    const query = todaysEnergyQuery(devices(), local.getCurrentHome() ?? '');
    // Read when the request starts, not when its answer comes; noEnergy is the base while there is
    // no value.
    const before = energy.value() ?? noEnergy;
    ds.postGetEnergyData(query, (points) => ok(updateEnergy(points, query.timefrom, before)), err);
  });
  return energy;
}
