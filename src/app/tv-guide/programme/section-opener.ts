/*
 * Opens one of two wide modals with a section's airings, either the current ones or the later
 * ones. Both methods import their page only when called, which keeps its code out of the initial
 * load, and then hand it the same three values.
 */
import { modalOpener } from '../../core/dialogs/modal-opener';
import { Airing } from '../../core/model/guide';
import { SetTopBox } from '../set-top-box/set-top-box';
import { GuideSection } from './guide-section';

/** Opens the full list of a section; `loaded` are the airings that the guide shows already. */
export function sectionOpener() {
  const open = modalOpener();
  return {
    async now(section: GuideSection, loaded: readonly Airing[], box: SetTopBox) {
      const { ViewAllNowPage: component } = await import('./view-all-now.modal');
      // The names in componentProps must match the inputs of the page: section, loaded and box are
      // all required there.
      await open({
        component,
        componentProps: { section, loaded, box },
        cssClass: 'wide',
      });
    },
    async later(section: GuideSection, loaded: readonly Airing[], box: SetTopBox) {
      const { LaterThisWeekPage: component } = await import('./later-this-week.modal');
      await open({
        component,
        componentProps: { section, loaded, box },
        cssClass: 'wide',
      });
    },
  };
}
