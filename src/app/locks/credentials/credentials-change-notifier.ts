import { DestroyRef, inject } from '@angular/core';
import { EventsService } from '../../core/events.service';

/** Reloads the credential lists if the calling screen has already closed. */
export function credentialsChangeNotifier() {
  const events = inject(EventsService);
  const destroyRef = inject(DestroyRef);
  return () => destroyRef.destroyed && events.publish('credentials-changed');
}
