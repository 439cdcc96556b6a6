import { DestroyRef, inject } from '@angular/core';
import { Say } from '../../core/dialogs/say.service';
import { SetTopBox } from './set-top-box';

const noticeAfterMs = 4000;

/**
 * Waits until a set-top box can be tuned, and tells the user when that takes long. Resolves to false if
 * the caller was closed meanwhile.
 */
export function boxWaiter() {
  const caller = inject(DestroyRef);
  const say = inject(Say);
  return async (box: SetTopBox): Promise<boolean> => {
    const notify = () => caller.destroyed || say.longToast('EpgMainPage.loadingNumbers');
    const timer = setTimeout(notify, noticeAfterMs);
    await box.whenReady().finally(() => clearTimeout(timer));
    return !caller.destroyed;
  };
}
