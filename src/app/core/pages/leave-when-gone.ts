import { effect, inject, untracked } from '@angular/core';
import { closeQuestions } from '../dialogs/overlays';
import { Say } from '../dialogs/say.service';
import { pageCloser } from './page-closer';
import { NavService } from './nav.service';
import { PageName } from './page-paths';

/**
 * The calling page leaves by itself, back or where `go` leads, when what it shows is no more. `why`
 * answers nothing while it is there, then the line that is said: an empty one when the user knows. A
 * page under another one says it, too, only when it is come back to.
 */
export function leaveWhenGone(page: PageName, why: () => string | undefined, go?: () => unknown) {
  const navCtrl = inject(NavService);
  const say = inject(Say);
  const leave = pageCloser(page);
  effect(() => {
    const text = why();
    if (text === undefined) return;
    untracked(() =>
      leave(() => {
        closeQuestions();
        if (text) say.gone(text);
        return go ? go() : navCtrl.leave(page);
      }),
    );
  });
}
