import { Service } from '@angular/core';
import { modalOpener } from '../core/dialogs/modal-opener';

/** What a tag of this application asks for. Anybody can write one: its state may be anything. */
export type TagAction =
  | { mode: 'scene'; scene_id: string }
  | { mode: 'switch'; switch_id: string; room_id: string | null; switch_status: unknown };

/** Opens the screens of voice assistants and quick actions; each call ends when its modal has closed. */
@Service()
export class NfcModals {
  private readonly open = modalOpener();

  /** Waits for a tag to write a scene on, or what a switch shall do, which it asks first. */
  writeTag = (
    written:
      | { mode: 'switch'; switch_id: string; room_id: string | undefined; writeFlag: true }
      | { mode: 'scene'; scene_id: string; writeFlag: true },
  ) => this.openTag(written);

  /** Does what a tag asks for, in place of the tag before it. */
  async openTagAction(action: TagAction) {
    await document.querySelector<HTMLIonModalElement>('ion-modal.tag-action')?.dismiss();
    await this.openTag(action, 'tag-action');
  }

  /** Asks whether the Google assistant may command the user's home. */
  async openAccountLink() {
    const { AppFlipPage } = await import('../voice/app-flip.modal');
    await this.open({ component: AppFlipPage });
  }

  private async openTag(componentProps: object, cssClass = '') {
    const { NFCScreenPage } = await import('./nfc-screen.modal');
    await this.open({ component: NFCScreenPage, componentProps, cssClass });
  }
}
