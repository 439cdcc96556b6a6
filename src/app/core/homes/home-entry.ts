import { inject } from '@angular/core';
import { TranslateService } from '@ngx-translate/core';
import { AlertService } from '../dialogs/alert.service';
import { EventsService } from '../events.service';
import { Home } from '../model/home';
import { NavService } from '../pages/nav.service';
import { DataService } from '../rest/data.service';
import { LocalService } from '../storage/local.service';
import { HomesState } from './homes-state';

/**
 * Makes another home the one that all screens show. Answers false when it could not be entered,
 * which the user then knows.
 */
export function homeEntry() {
  const alert = inject(AlertService);
  const ds = inject(DataService);
  const events = inject(EventsService);
  const homes = inject(HomesState);
  const local = inject(LocalService);
  const navCtrl = inject(NavService);
  const translate = inject(TranslateService);
  const say = (key: string) => translate.instant(key) as string;

  /** The token names the homes that it opens; a newer home needs a newer one. */
  const isOpen = ({ _id }: Home) =>
    local.getHomesFromToken().includes(_id) ||
    new Promise<boolean>((done) =>
      ds.tryRelogin(
        () => done(true),
        () => done(false),
      ),
    );

  return async (home: Home): Promise<boolean> => {
    if (!(await isOpen(home))) {
      // Who has no token any more reads at the sign-in why.
      if (local.getToken()) void alert.showAlert(say('common.sorry'), say('HomeEntry.failed'));
      return false;
    }
    homes.enter(home);
    await navCtrl.navigateRoot('TabsPage').finally(() => events.publish('__entered_home'));
    return true;
  };
}
