import { inject, linkedSignal, untracked } from '@angular/core';
import { leaveWhenGone } from '../pages/leave-when-gone';
import { PageName } from '../pages/page-paths';
import { HomeRecords } from './home-records';

/** Closes the calling page when the current home changes after the page has received its parameters. */
export function leaveWhenHomeChanges(page: PageName, params: () => unknown) {
  const records = inject(HomeRecords);
  const home = linkedSignal({ source: params, computation: () => untracked(records.home) });
  leaveWhenGone(page, () => (!params() || home() === records.home() ? undefined : 'Gone.home'));
}
