import { inject } from '@angular/core';
import { EventsService } from '../events.service';
import { Err, ifGone } from '../model/http-error';

/** For requests about a device that somebody else may have deleted: its page leaves when the lists say so. */
export function ifDeviceGone(): Err {
  const events = inject(EventsService);
  return ifGone(() => events.publish('REFRESH_DEVICES', { deleted: 1 }));
}
