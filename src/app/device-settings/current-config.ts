import { inject } from '@angular/core';
import { HomeRecords } from '../core/homes/home-records';
import { DeviceConfig } from '../core/model/device-config';
import { onNotFound } from '../core/model/http-error';
import { onPageEnter } from '../core/pages/on-page-enter';
import { CloudData, cloudData } from '../core/pages/cloud-data';
import { onRefreshDue } from '../core/pages/refresh';
import { DataService } from '../core/rest/data.service';

/**
 * What the device of the calling page was last told to be, and on which network it is: read on each
 * entry and whenever it may have changed unseen. `idOf` answers the id of its record.
 */
export function currentConfig(
  getId: () => string | undefined,
): CloudData<{ device_config?: DeviceConfig }> {
  const ds = inject(DataService).background;
  const records = inject(HomeRecords);
  let loadedId: string | undefined;
  const config = cloudData<{ device_config?: DeviceConfig }>((ok, err) =>
    ds.getCurrentDeviceConfig(records.home(), getId()!, ok, (failure) => {
      // Its page may have been opened from an old list, and leaves when that is new.
      onNotFound(() => records.refresh(['devices']))(failure);
      err(failure);
    }),
  );
  const load = () => {
    const id = getId();
    if (id !== loadedId) config.reset();
    loadedId = id;
    if (id) config.load();
  };
  onPageEnter(load);
  onRefreshDue(load);
  return config;
}
