/*
 * Opens a set-top box's number pad or remote as a modal, importing its code at the first call and
 * passing on the `GuideBox` it is to operate.
 */
import { modalOpener } from '../../core/dialogs/modal-opener';
import { GuideBox } from './guide-box';

/** Opens what a set-top box is operated with. */
export function setTopBoxModals() {
  const open = modalOpener();
  return {
    async openNumberPad(box: GuideBox) {
      const { NumPadPage } = await import('./number-pad.modal');
      await open({ component: NumPadPage, componentProps: { box } });
    },
    async openRemote(box: GuideBox) {
      const { RemoteModalPage } = await import('./remote.modal');
      await open({ component: RemoteModalPage, componentProps: { box } });
    },
  };
}
