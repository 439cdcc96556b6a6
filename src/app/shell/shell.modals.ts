import { inject, Service, Type } from '@angular/core';
import { closeModals, dismissAll, overlays } from '../core/dialogs/overlays';
import { later } from '../core/later';
import { TagAction, VoiceModals } from '../voice/voice.modals';
import { OfflinePage } from './offline.page';

/** Opens the screens that lie over all others when something outside the application calls for them. */
@Service()
export class ShellModals {
  private readonly modals = later(overlays.modal);
  private readonly voice = inject(VoiceModals);
  private offline?: Promise<void> | undefined;

  /** One at a time, however often the cloud is found missing. */
  openOffline() {
    this.offline ??= this.show(OfflinePage).finally(() => (this.offline = undefined));
  }

  async openUpdate(server_maintenance = false): Promise<void> {
    const { UpdatePage } = await import('./update.page');
    await this.show(UpdatePage, { server_maintenance });
  }

  openTagAction = (action: TagAction) => this.voice.openTagAction(action);
  openAccountLink = () => this.voice.openAccountLink();

  /** Takes away the dialogs of a page that is left without the user's doing. */
  closeDialogs() {
    this.closeModals();
    dismissAll('ion-alert, ion-action-sheet, ion-popover');
  }

  readonly closeModals = closeModals;

  /** Takes away what was opened over a modal with this page; nothing when there is none. */
  uncover(page: string) {
    const dialogs = 'ion-modal:not(.whole-screen), ion-alert, ion-action-sheet, ion-popover';
    const open = [...document.querySelectorAll<HTMLIonModalElement>(dialogs)];
    const place = open.findIndex((dialog) => dialog.querySelector(page));
    if (place < 0) return;
    for (const dialog of open.slice(place + 1)) void dialog.dismiss(undefined, 'cancel');
  }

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
