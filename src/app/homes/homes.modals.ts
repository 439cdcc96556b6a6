import { Service } from '@angular/core';
import { modalOpener } from '../core/dialogs/modal-opener';

/** Opens the modals of homes and rooms; each promise resolves when the modal has closed. */
@Service()
export class HomesModals {
  private readonly open = modalOpener();

  async editRoom(id: string): Promise<void> {
    const { EditRoomPage } = await import('./edit-room.modal');
    await this.open({ component: EditRoomPage, componentProps: { id } });
  }

  async joinHome(): Promise<void> {
    const { JoinHomeSearchPage } = await import('./join-home-search.modal');
    await this.open({ component: JoinHomeSearchPage });
  }
}
