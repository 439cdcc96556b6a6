import { Service } from '@angular/core';
import { modalOpener } from '../core/dialogs/modal-opener';

/** Opens the modal for linking a voice assistant; calls resolve when the modal is closed. */
@Service()
export class VoiceModals {
  private readonly open = modalOpener();

  /** Asks the user to let Google Assistant control the home. */
  async openAccountLink() {
    const { AppFlipPage } = await import('./app-flip.modal');
    await this.open({ component: AppFlipPage });
  }
}
