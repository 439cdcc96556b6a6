import { Service } from '@angular/core';
import { modalOpener } from '../core/dialogs/modal-opener';

/** The content of a scanned tag. Anyone can write one, so `switch_status` may be anything. */
export type TagAction =
  | { mode: 'scene'; scene_id: string }
  | { mode: 'switch'; switch_id: string; room_id: string | null; switch_status: unknown };

/** Opens the modal for NFC tags. */
@Service()
export class NfcModals {
  private readonly open = modalOpener();

  /** Writes a tag for a scene or a switch; asks first what the switch does. */
  writeTag = (
    written:
      | { mode: 'switch'; switch_id: string; room_id: string | undefined; writeFlag: true }
      | { mode: 'scene'; scene_id: string; writeFlag: true },
  ) => this.openTag(written);

  /** Executes a scanned tag; replaces the modal of an earlier one. */
  async openTagAction(action: TagAction) {
    await document.querySelector<HTMLIonModalElement>('ion-modal.tag-action')?.dismiss();
    await this.openTag(action, 'tag-action');
  }

  private async openTag(componentProps: object, cssClass = '') {
    const { NFCScreenPage } = await import('./nfc-screen.modal');
    await this.open({ component: NFCScreenPage, componentProps, cssClass });
  }
}
