/*
 * Returns a function that asks for a home and enters it. Homes that are already known are offered
 * without waiting for the reload. If the stored token doesn't name the chosen home, a new login is
 * tried first, and the home is entered only if that succeeds.
 */
import { inject } from '@angular/core';
import { TranslateService } from '@ngx-translate/core';
import { AlertService } from '../core/alert.service';
import { DataService } from '../core/data.service';
import { EventsService } from '../core/events.service';
import { HomesState } from '../core/homes-state';
import { LocalService } from '../core/local.service';
import { Home } from '../core/model/home';
import { NavService } from '../core/nav.service';
import { pickOne } from '../ui/pick-one';

/** Lets the user choose another home to be the one that all screens show. */
export function homeSwitcher() {
  const alert = inject(AlertService);
  const ds = inject(DataService);
  const events = inject(EventsService);
  const homes = inject(HomesState);
  const local = inject(LocalService);
  const navCtrl = inject(NavService);
  const translate = inject(TranslateService);
  const pick = pickOne();
  const say = (key: string) => translate.instant(key) as string;
  // Belongs to this one switcher and keeps a second tap from opening another question.
  let asking = false;

  /** The token names the homes that it opens; a newer home needs a newer one. */
  const isOpen = (home: Home) =>
    local.getHomesFromToken().includes(home._id) ||
    new Promise<boolean>((done) =>
      ds.tryRelogin(
        () => done(true),
        () => done(false),
      ),
    );

  async function choose() {
    const known = !!homes.homes();
    const loaded = new Promise((done) => homes.load(!known, done));
    // Only the first load has to finish before the question; if it brings no homes, the list below
    // is empty and nothing is asked.
    if (!known) await loaded;
    const all = homes.homes() ?? [];
    if (!all.length) return;
    const question = {
      head: say('HomePage.selectHome'),
      cancel: say('common.cancel'),
      ok: say('HomePage.enterHome'),
      chosen: local.getCurrentHome(),
    };
    const choices = all.map(({ _id, display_name }) => ({ label: display_name, value: _id }));
    const chosen = await pick(question, choices);
    const home = all.find(({ _id }) => _id === chosen);
    if (!home || chosen === local.getCurrentHome()) return;
    if (await isOpen(home)) {
      // Entered before the navigation, so that the new root page opens with the chosen home.
      homes.enter(home);
      // The event is published once the navigation has ended, even if it failed.
      await navCtrl.navigateRoot('TabsPage').finally(() => events.publish('__entered_home'));
    } else if (local.getToken()) {
      // Shown only while a token is still stored; without one the attempt ends without a message.
      void alert.showAlert(say('common.sorry'), say('HomePage.notEntered'));
    }
  }

  return async () => {
    if (asking) return;
    asking = true;
    // Also resets the flag after an error, as otherwise no later tap would open the question.
    await choose().finally(() => (asking = false));
  };
}
