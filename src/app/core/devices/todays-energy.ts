import { inject } from '@angular/core';
import { CloudData, cloudData } from '../pages/cloud-data';
import { DataService } from '../rest/data.service';
import { LocalService } from '../storage/local.service';
import { startOfToday, noEnergy, todaysEnergyQuery, TodaysEnergy, updateEnergy } from './energy';

/** Reads what some devices have used since midnight, for the energy card. */
export function todaysEnergy(devices: () => string[]) {
  const ds = inject(DataService).background;
  const local = inject(LocalService);
  const energy: CloudData<TodaysEnergy> = cloudData((ok, err) => {
    const asked = todaysEnergyQuery(devices(), local.getCurrentHome() ?? '');
    const known = energy.value() ?? noEnergy;
    ds.postGetEnergyData(asked, (points) => ok(updateEnergy(points, asked.timefrom, known)), err);
  });
  return {
    ...energy,
    /** Reads anew when another day has begun since. */
    renew() {
      const day = energy.value()?.day;
      if (day && day !== startOfToday()) energy.load();
    },
  };
}
