/*
 * Loads the homes, asks for one and hands the chosen home to the home switcher. Homes that are
 * already known are offered at once while a reload runs beside the question; only a first load is
 * waited for.
 */
import { inject } from '@angular/core';
import { filterWithId } from '../core/utils/record-ids';
import { homeSwitcher } from '../core/homes/home-switcher';
import { HomesState } from '../core/homes/homes-state';
import { exclusiveAction } from '../core/pages/exclusive-request';
import { LocalService } from '../core/storage/local.service';
import { pickOne } from '../ui/prompts/pick-one';

/** Lets the user switch to another home. */
export function homePicker() {
  const homes = inject(HomesState);
  const local = inject(LocalService);
  const switchHome = homeSwitcher();
  const pick = pickOne();

  return exclusiveAction(async () => {
    const hasHomes = !!homes.homes();
    const loaded = new Promise((done) => homes.load(!hasHomes, done));
    if (!hasHomes) await loaded;
    // A copy taken before the question, so the answer is matched against the same homes that were
    // offered.
    const allHomes = filterWithId(homes.homes(), '_id');
    if (!allHomes.length) return;
    const question = {
      head: 'HomePage.selectHome',
      ok: 'HomePage.enterHome',
      chosen: local.getCurrentHome(),
    };
    const choices = allHomes.map(({ _id, display_name }) => ({ label: display_name, value: _id }));
    const chosen = await pick(question, choices);
    const home = allHomes.find(({ _id }) => _id === chosen);
    // An answer that matches no home, or the home that is already current, changes nothing.
    if (home && chosen !== local.getCurrentHome()) await switchHome(home);
  });
}
