import { inject, linkedSignal, untracked } from '@angular/core';
import { leaveWhenGone } from '../pages/leave-when-gone';
import { PageName } from '../pages/page-paths';
import { HomeRecords } from './home-records';

/**
 * The calling page leaves, and says so, when another home comes into use than the one of its `visit`;
 * without a visit it stays.
 */
export function leaveWhenHomeChanges(page: PageName, visit: () => unknown) {
  const records = inject(HomeRecords);
  const home = linkedSignal({ source: visit, computation: () => untracked(records.home) });
  leaveWhenGone(page, () => (!visit() || home() === records.home() ? undefined : 'Gone.home'));
}
