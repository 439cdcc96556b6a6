import { inject, Signal } from '@angular/core';
import { HomesState } from '../core/homes/homes-state';
import { Home } from '../core/model/home';
import { lastDefined } from '../core/pages/last-defined';
import { leaveWhenGone } from '../core/pages/leave-when-gone';
import { NavService } from '../core/pages/nav.service';
import { PageName } from '../core/pages/page-paths';

/**
 * The home with this id as it is now. When others have deleted it, or taken the user out of it, the
 * page gives way to the list of homes.
 */
export function shownHome(
  page: PageName,
  getId: () => string | undefined,
): Signal<Home | undefined> {
  const homes = inject(HomesState);
  const navCtrl = inject(NavService);
  leaveWhenGone(
    page,
    () => {
      const id = getId();
      return id && homes.isGone(id) ? 'HomeEntry.gone' : undefined;
    },
    () => navCtrl.backTo('RegisterHomePage'),
  );
  return lastDefined(() => homes.find(getId()));
}
