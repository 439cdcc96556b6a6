import { effect, inject, untracked } from '@angular/core';
import { closeQuestions } from '../dialogs/overlays';
import { Say } from '../dialogs/say.service';
import { LocalService } from '../storage/local.service';
import { pageCloser } from './page-closer';
import { NavService } from './nav.service';
import { PageName } from './page-paths';

/**
 * Closes the calling page, or calls `navigate`, as soon as `reason` returns a text, which the user is
 * shown. An empty text closes it silently. A covered page waits until the user comes back to it.
 */
export function leaveWhenGone(
  page: PageName,
  reason: () => string | undefined,
  navigate?: () => unknown,
) {
  const local = inject(LocalService);
  const navCtrl = inject(NavService);
  const say = inject(Say);
  const closePage = pageCloser(page);
  effect(() => {
    const text = reason();
    if (text === undefined) return;
    untracked(() =>
      closePage(() => {
        closeQuestions();
        // The end of the session is explained elsewhere.
        if (text && local.getToken()) say.gone(text);
        return navigate ? navigate() : navCtrl.leave(page);
      }),
    );
  });
}
