import { DestroyRef, inject } from '@angular/core';
import { EventsService } from '../../core/events.service';

/** Has the lists read anew that were read when the calling screen closed, if it has closed. */
export function lateChange() {
  const events = inject(EventsService);
  const screen = inject(DestroyRef);
  return () => screen.destroyed && events.publish('credentials-changed');
}
