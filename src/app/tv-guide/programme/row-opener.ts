import { modalOpener } from '../../core/dialogs/modal-opener';
import { Programme } from '../../core/model/guide';
import { GuideBox } from '../box/guide-box';
import { GuideRow } from './guide-row';

/** Opens all of a row of the guide; `known` is what the guide shows of it already. */
export function rowOpener() {
  const open = modalOpener();
  return {
    async now(row: GuideRow, known: readonly Programme[], box: GuideBox) {
      const { ViewAllNowPage: component } = await import('./view-all-now.modal');
      await open({ component, componentProps: { row, known, box }, cssClass: 'wide' });
    },
    async later(row: GuideRow, known: readonly Programme[], box: GuideBox) {
      const { LaterThisWeekPage: component } = await import('./later-this-week.modal');
      await open({ component, componentProps: { row, known, box }, cssClass: 'wide' });
    },
  };
}
