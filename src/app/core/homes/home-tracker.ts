import { inject } from '@angular/core';
import { SessionService } from '../rest/session.service';

/**
 * Detects that the current home has changed. After a sign-out the same home counts as another one,
 * so that no data of one user reaches the next.
 */
export function homeTracker() {
  const session = inject(SessionService);
  let entered = '';
  return {
    /** Sets the current home. Returns whether it differs from that of the last call. */
    enter(home: string): boolean {
      const next = `${session.endedCount()} ${home}`;
      const hasChanged = next !== entered;
      entered = next;
      return hasChanged;
    },
    /** For late responses: returns a function that tells whether the home is still the same. */
    remember(): () => boolean {
      const home = entered;
      return () => home === entered;
    },
  };
}
