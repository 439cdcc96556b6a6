import { effect, inject, untracked } from '@angular/core';
import { Say } from '../dialogs/say.service';
import { leaving } from './leaving';
import { PageName } from './page-paths';

/**
 * The calling page leaves by itself, back or where `go` leads, when what it shows is no more. `why`
 * answers nothing while it is there, then the line that is said: an empty one when the user knows.
 */
export function leaveWhenGone(page: PageName, why: () => string | undefined, go?: () => unknown) {
  const say = inject(Say);
  const leave = leaving(page);
  effect(() => {
    const text = why();
    if (text === undefined) return;
    untracked(() => {
      if (text) say.longToast(text);
      leave(go);
    });
  });
}
