import { inject, Service, Type } from '@angular/core';
import {
  closeModals,
  dismissAll,
  overlayControllers,
  dismissAbove,
} from '../core/dialogs/overlays';
import { lazyInject } from '../core/lazy-inject';
import { TagAction, NfcModals } from '../nfc/nfc.modals';

/** Opens the screens that lie over all others when something outside the application calls for them. */
@Service()
export class ShellModals {
  private readonly modals = lazyInject(overlayControllers.modal);
  private readonly nfc = inject(NfcModals);
  private offline?: Promise<void> | undefined;

  /** One at a time, however often the cloud is found missing. */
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
  openAccountLink = () => this.nfc.openAccountLink();

  /** Takes away the dialogs of a page that is left without the user's doing. */
  closeDialogs() {
    this.closeModals();
    dismissAll('ion-alert, ion-action-sheet, ion-popover');
  }

  readonly closeModals = closeModals;

  /** Takes away what was opened over a modal with this page; nothing when there is none. */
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
