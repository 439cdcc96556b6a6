import { modalOpener } from '../../core/dialogs/modal-opener';
import { SetTopBox } from './set-top-box';

/** Opens what a set-top box is operated with. */
export function setTopBoxModals() {
  const open = modalOpener();
  return {
    async openNumberPad(box: SetTopBox) {
      const { NumPadPage } = await import('./num-pad.modal');
      await open({ component: NumPadPage, componentProps: { box } });
    },
    async openRemote(box: SetTopBox) {
      const { RemoteModalPage } = await import('./remote.modal');
      await open({ component: RemoteModalPage, componentProps: { box } });
    },
  };
}
