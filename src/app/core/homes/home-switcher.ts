import { inject } from '@angular/core';
import { Router } from '@angular/router';
import { Say } from '../dialogs/say.service';
import { EventsService } from '../events.service';
import { Home } from '../model/home';
import { HttpErrorObject } from '../model/http-error';
import { NavService } from '../pages/nav.service';
import { DataService } from '../rest/data.service';
import { SessionService } from '../rest/session.service';
import { LocalService } from '../storage/local.service';
import { successOf } from '../requests';
import { HomesState } from './homes-state';

/**
 * Returns a function that makes another home the current one. It resolves to false when that failed,
 * after telling the user.
 */
export function homeSwitcher() {
  const ds = inject(DataService);
  const events = inject(EventsService);
  const homes = inject(HomesState);
  const local = inject(LocalService);
  const navCtrl = inject(NavService);
  const router = inject(Router);
  const say = inject(Say);
  const session = inject(SessionService);

  const isInToken = ({ _id }: Home) => local.getHomesFromToken().includes(_id);
  const signInAgain = () => successOf((ok, err) => ds.tryRelogin(ok, err));
  /** Offline the home counts as existing, and is shown from the cache. */
  const isGone = ({ _id }: Home) =>
    new Promise<boolean>((resolve) => {
      const onError = ({ status }: Partial<HttpErrorObject> = {}) =>
        resolve(status === 403 || status === 404);
      if (local.getInternetStatus() === 'offline') resolve(false);
      else ds.getAHomeBasic(_id, () => resolve(false), onError, true, true);
    });

  /** The text that explains why the home cannot be opened; undefined if it can. */
  const findObstacle = async (home: Home): Promise<string | undefined> => {
    // The token lists the homes that it gives access to: a new home needs a new token.
    if (!isInToken(home) && !(await signInAgain())) return 'HomeSwitcher.failed';
    // Others may have deleted the home or removed the user from it.
    return !isInToken(home) || (await isGone(home)) ? 'HomeSwitcher.gone' : undefined;
  };

  return async (home: Home): Promise<boolean> => {
    const startUrl = router.url;
    const hasSessionEnded = session.watchForChange();
    const reason = await findObstacle(home);
    // Without a session the sign-in screen explains the failure.
    if (hasSessionEnded()) return false;
    if (reason) {
      if (reason === 'HomeSwitcher.gone') say.longToast(reason);
      else say.alert('common.sorry', reason);
      homes.refresh();
      return false;
    }
    homes.switchTo(home);
    try {
      // A user who has opened another page meanwhile stays there.
      if (router.url === startUrl) await navCtrl.navigateRoot('TabsPage');
    } finally {
      events.publish('__entered_home');
    }
    return true;
  };
}
