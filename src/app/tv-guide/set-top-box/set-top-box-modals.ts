/*
 * Opens the modals of a set-top box and loads the code of each one on demand.
 */
import { modalOpener } from '../../core/dialogs/modal-opener';
import { SetTopBox } from './set-top-box';

/** Opens the number pad and the remote of a set-top box. */
export function setTopBoxModals() {
  const open = modalOpener();
  return {
    async openNumberPad(box: SetTopBox) {
      // If this import fails, the returned promise rejects and no modal opens.
      const { NumPadPage } = await import('./num-pad.modal');
      await open({ component: NumPadPage, componentProps: { box } });
    },
    async openRemote(box: SetTopBox) {
      const { RemoteModalPage } = await import('./remote.modal');
      await open({ component: RemoteModalPage, componentProps: { box } });
    },
  };
}
