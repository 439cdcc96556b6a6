import { modalOpener } from '../../core/dialogs/modal-opener';
import { Airing } from '../../core/model/guide';
import { SetTopBox } from '../set-top-box/set-top-box';
import { GuideSection } from './guide-section';

/** Opens all of a row of the guide; `known` is what the guide shows of it already. */
export function sectionOpener() {
  const open = modalOpener();
  return {
    async now(section: GuideSection, loaded: readonly Airing[], box: SetTopBox) {
      const { ViewAllNowPage: component } = await import('./view-all-now.modal');
      await open({
        component,
        componentProps: { section: section, loaded: loaded, box },
        cssClass: 'wide',
      });
    },
    async later(section: GuideSection, loaded: readonly Airing[], box: SetTopBox) {
      const { LaterThisWeekPage: component } = await import('./later-this-week.modal');
      await open({
        component,
        componentProps: { section: section, loaded: loaded, box },
        cssClass: 'wide',
      });
    },
  };
}
