import { inject, Service, Type } from '@angular/core';
import {
  closeModals,
  dismissAll,
  overlayControllers,
  dismissAbove,
} from '../core/dialogs/overlays';
import { lazyInject } from '../core/lazy-inject';
import { NfcModals, TagAction } from '../nfc/nfc.modals';
import { VoiceModals } from '../voice/voice.modals';

/** Opens the modals that cover the whole application. */
@Service()
export class ShellModals {
  private readonly modals = lazyInject(overlayControllers.modal);
  private readonly nfc = inject(NfcModals);
  private readonly voice = inject(VoiceModals);
  private offline?: Promise<void> | undefined;

  /** Only one at a time. */
  openOffline() {
    this.offline ??= this.loadOffline()
      .then((file) => this.show(file.OfflinePage))
      .finally(() => (this.offline = undefined));
  }

  loadOffline = () => import('./offline.page');

  async openUpdate(server_maintenance = false): Promise<void> {
    const { UpdatePage } = await import('./update.page');
    await this.show(UpdatePage, { server_maintenance });
  }

  openTagAction = (action: TagAction) => this.nfc.openTagAction(action);
  openAccountLink = () => this.voice.openAccountLink();

  /** Closes the dialogs of a page that the application leaves by itself. */
  closeDialogs() {
    this.closeModals();
    dismissAll('ion-alert, ion-action-sheet, ion-popover');
  }

  readonly closeModals = closeModals;

  /** Closes what was opened on top of the modal that contains this page, if there is one. */
  closeOverlaysAbove = (page: string) => dismissAbove(document.querySelector(`ion-modal ${page}`));

  private async show(component: Type<unknown>, componentProps = {}): Promise<void> {
    const modals = await this.modals();
    const modal = await modals.create({
      component,
      componentProps,
      cssClass: 'whole-screen',
      backdropDismiss: false,
    });
    await modal.present();
    await modal.onDidDismiss();
  }
}
