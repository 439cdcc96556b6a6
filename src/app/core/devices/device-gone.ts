import { inject } from '@angular/core';
import { EventsService } from '../events.service';
import { HomeRecords } from '../homes/home-records';
import { Err, onNotFound } from '../model/http-error';
import { undefinedOnTimeout } from '../pages/undefined-on-timeout';
import { LocalService } from '../storage/local.service';

/** An error handler: after a 404 it refreshes the lists, which close the pages of a deleted device. */
export function refreshIfDeviceGone(): Err {
  const events = inject(EventsService);
  return onNotFound(() => events.publish('REFRESH_DEVICES', { deleted: 1 }));
}

/**
 * Returns a function that checks in the cloud's list whether the home still has the device with this
 * record id. It resolves to undefined when the list cannot be loaded.
 */
export function deviceListCheck(): (id: string | undefined) => Promise<boolean | undefined> {
  const local = inject(LocalService);
  const records = inject(HomeRecords);
  return async (id) => {
    if (local.getInternetStatus() !== 'online') return undefined;
    const askedMs = performance.now();
    await undefinedOnTimeout(new Promise((done) => records.devices.load(done)));
    if (id && records.isGone('devices', id)) return false;
    return records.asOfMs.devices >= askedMs || undefined;
  };
}
