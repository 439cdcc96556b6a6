import { DestroyRef, inject } from '@angular/core';
import { EventsService } from '../../core/events.service';

/** Has the lists read anew that were read when the calling screen closed, if it has closed. */
export function credentialsChangeNotifier() {
  const events = inject(EventsService);
  const destroyRef = inject(DestroyRef);
  return () => destroyRef.destroyed && events.publish('credentials-changed');
}
