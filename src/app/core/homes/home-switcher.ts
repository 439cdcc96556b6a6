import { inject } from '@angular/core';
import { Router } from '@angular/router';
import { Say } from '../dialogs/say.service';
import { EventsService } from '../events.service';
import { Home } from '../model/home';
import { HttpErrorObject } from '../model/http-error';
import { NavService } from '../pages/nav.service';
import { DataService } from '../rest/data.service';
import { LocalService } from '../storage/local.service';
import { successOf } from '../requests';
import { HomesState } from './homes-state';

/**
 * Makes another home the one that all screens show. Answers false when it could not be entered,
 * which the user then knows.
 */
export function homeSwitcher() {
  const ds = inject(DataService);
  const events = inject(EventsService);
  const homes = inject(HomesState);
  const local = inject(LocalService);
  const navCtrl = inject(NavService);
  const router = inject(Router);
  const say = inject(Say);

  const isInToken = ({ _id }: Home) => local.getHomesFromToken().includes(_id);
  const signInAgain = () => successOf((ok, err) => ds.tryRelogin(ok, err));
  /** Without the cloud nobody knows, and the home is entered as it was known last. */
  const isGone = ({ _id }: Home) =>
    new Promise<boolean>((done) => {
      const refused = ({ status }: Partial<HttpErrorObject> = {}) =>
        done(status === 403 || status === 404);
      if (local.getInternetStatus() === 'offline') done(false);
      else ds.getAHomeBasic(_id, () => done(false), refused, true, true);
    });

  /** Why a home cannot be entered. */
  const findObstacle = async (home: Home): Promise<string | undefined> => {
    // The token names the homes that it opens; a newer home needs a newer one.
    if (!isInToken(home) && !(await signInAgain())) return 'HomeEntry.failed';
    // Others may have deleted the home, or taken the user out of it.
    return !isInToken(home) || (await isGone(home)) ? 'HomeEntry.gone' : undefined;
  };

  return async (home: Home): Promise<boolean> => {
    const place = router.url;
    const reason = await findObstacle(home);
    if (reason) {
      // Who has no token any more reads at the sign-in why.
      if (reason === 'HomeEntry.gone') say.longToast(reason);
      else if (local.getToken()) say.alert('common.sorry', reason);
      homes.refresh();
      return false;
    }
    homes.switchTo(home);
    try {
      // Whoever has gone elsewhere meanwhile finds the home there.
      if (router.url === place) await navCtrl.navigateRoot('TabsPage');
    } finally {
      events.publish('__entered_home');
    }
    return true;
  };
}
