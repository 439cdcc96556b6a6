import { inject } from '@angular/core';
import { EventsService } from '../events.service';
import { HomeRecords } from '../homes/home-records';
import { Err, onNotFound } from '../model/http-error';
import { undefinedOnTimeout } from '../pages/exclusive-request';
import { LocalService } from '../storage/local.service';

/** For requests about a device that somebody else may have deleted: its page leaves when the lists say so. */
export function refreshIfDeviceGone(): Err {
  const events = inject(EventsService);
  return onNotFound(() => events.publish('REFRESH_DEVICES', { deleted: 1 }));
}

/**
 * Nobody hears a device that others have deleted, and a single answer may be mistaken: the cloud's list
 * tells whether the home has the device with this record id. Undefined when that cannot be read.
 */
export function deviceListCheck(): (id: string | undefined) => Promise<boolean | undefined> {
  const local = inject(LocalService);
  const records = inject(HomeRecords);
  return async (id) => {
    if (local.getInternetStatus() !== 'online') return undefined;
    const askedMs = performance.now();
    await undefinedOnTimeout(new Promise<void>((done) => records.devices.load(done)));
    if (id && records.isGone('devices', id)) return false;
    return records.asOfMs.devices >= askedMs || undefined;
  };
}
