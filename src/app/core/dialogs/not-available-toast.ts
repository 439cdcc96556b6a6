import { inject } from '@angular/core';
import { Say } from './say.service';

/** Says that a screen is still to come. */
export function notAvailableToast() {
  const say = inject(Say);
  return () => say.toast('common.notAvailable');
}
