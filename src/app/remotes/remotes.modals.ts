import { Service } from '@angular/core';
import { modalOpener } from '../core/dialogs/modal-opener';
import { CommMode, RemoteControl } from '../core/infrared/key-signal';

/** Opens the modals of remotes; each call ends when its modal has closed. */
@Service()
export class RemotesModals {
  private readonly open = modalOpener();

  async openDigitPad(remote: RemoteControl, mode: CommMode): Promise<void> {
    const { NumPad2Page } = await import('./digit-pad.modal');
    await this.open({ component: NumPad2Page, componentProps: { remote, mode } });
  }
}
