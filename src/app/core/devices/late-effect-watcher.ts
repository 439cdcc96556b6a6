import { inject } from '@angular/core';
import { Say } from '../dialogs/say.service';
import { Write } from '../rest/write';
import { confirmTimeoutMs } from './pending-command';

const intervalMs = 1000;

/**
 * Returns a function to call when a command was accepted. It tells the user when the device then executes an
 * earlier one, which had got no answer.
 */
export function lateEffectWatcher() {
  const say = inject(Say);
  return (write: Write, isShown: () => boolean) => {
    let hasShown = write.isConfirmed || isShown();
    let wrongChecks = 0;
    const checkLater = () => write.at(write.ageMs + intervalMs, check);
    const check = () => {
      if (write.isReplaced || write.ageMs > confirmTimeoutMs) return;
      hasShown ||= isShown();
      wrongChecks = isShown() ? 0 : wrongChecks + 1;
      // A single report may still be on its way.
      if (hasShown && wrongChecks > 1) say.longToast('DeviceCommands.lateEffect');
      else checkLater();
    };
    if (write.isOvertaking) checkLater();
  };
}
