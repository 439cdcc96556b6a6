import { inject } from '@angular/core';
import { Say } from './say.service';

/** For screens that do not exist yet. */
export function notAvailableToast() {
  const say = inject(Say);
  return () => say.toast('common.notAvailable');
}
