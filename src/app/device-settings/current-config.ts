import { inject } from '@angular/core';
import { HomeRecords } from '../core/homes/home-records';
import { DeviceConfig } from '../core/model/device-config';
import { onNotFound } from '../core/model/http-error';
import { onPageEnter } from '../core/pages/on-page-enter';
import { CloudData, cloudData } from '../core/pages/cloud-data';
import { onRefreshDue } from '../core/pages/refresh';
import { DataService } from '../core/rest/data.service';

/**
 * The configuration last sent to the device, and its network. Reloaded on each page entry and when
 * it may be outdated. `getId` returns the id of the device's record.
 */
export function currentConfig(
  getId: () => string | undefined,
): CloudData<{ device_config?: DeviceConfig }> {
  const ds = inject(DataService).background;
  const records = inject(HomeRecords);
  let loadedId: string | undefined;
  const config = cloudData<{ device_config?: DeviceConfig }>((ok, err) =>
    ds.getCurrentDeviceConfig(records.home(), getId()!, ok, (failure) => {
      // The page may have been opened from an outdated list; it closes once the list is refreshed.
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
