import { inject, Signal } from '@angular/core';
import { HomesState } from '../core/homes/homes-state';
import { Home } from '../core/model/home';
import { lastDefined } from '../core/pages/last-defined';
import { leaveWhenGone } from '../core/pages/leave-when-gone';
import { NavService } from '../core/pages/nav.service';
import { PageName } from '../core/pages/page-paths';

/**
 * The home with this id. The page returns to the list of homes when the home is deleted or the user
 * is removed from it.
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
      return id && homes.isGone(id) ? 'HomeSwitcher.gone' : undefined;
    },
    () => navCtrl.backTo('RegisterHomePage'),
  );
  return lastDefined(() => homes.find(getId()));
}
