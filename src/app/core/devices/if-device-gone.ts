import { inject } from '@angular/core';
import { EventsService } from '../events.service';
import { HomeRecords } from '../homes/home-records';
import { Err, ifGone } from '../model/http-error';
import { soon } from '../pages/attempts';
import { LocalService } from '../storage/local.service';

/** For requests about a device that somebody else may have deleted: its page leaves when the lists say so. */
export function ifDeviceGone(): Err {
  const events = inject(EventsService);
  return ifGone(() => events.publish('REFRESH_DEVICES', { deleted: 1 }));
}

/**
 * Nobody hears a device that others have deleted: the cloud's list tells it from one that is off. Takes the id
 * of its record; without an answer it is off.
 */
export function deletedDevices(): (id: string | undefined) => Promise<boolean> {
  const local = inject(LocalService);
  const records = inject(HomeRecords);
  return async (id) => {
    if (!id || local.getInternetStatus() !== 'online') return false;
    await soon(new Promise<void>((done) => records.devices.load(done)));
    return records.isGone('devices', id);
  };
}
