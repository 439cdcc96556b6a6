import { inject, linkedSignal, Service, signal } from '@angular/core';
import { modalOpener } from '../core/dialogs/modal-opener';
import { DataService } from '../core/rest/data.service';
import { SessionService } from '../core/rest/session.service';

/** Opens the list of notifications and counts the unseen ones. */
@Service()
export class NotificationsModals {
  private readonly ds = inject(DataService).background;
  private readonly open = modalOpener();
  private readonly openRequests = signal(0);
  private isOpen = false;

  /** The number on the notification bell of all tabs. */
  readonly unseenCount = linkedSignal({
    source: inject(SessionService).endedCount,
    computation: () => 0,
  });

  countUnseen() {
    this.ds.getUnseenNotifications(
      (count) => this.unseenCount.set(count),
      (failure) => console.info('The notifications were not counted', failure),
    );
  }

  /** Opens the list, or reloads it if it is open. */
  openNotifications = () => void this.showNotifications();

  private async showNotifications() {
    this.openRequests.update((count) => count + 1);
    if (this.isOpen) return;
    this.isOpen = true;
    try {
      const { NotificationDispPage } = await import('./notification-disp.modal');
      const hasRead = await this.open<boolean>({
        component: NotificationDispPage,
        componentProps: { openRequests: this.openRequests },
      });
      this.unseenCount.set(0);
      // The list was not loaded, so nothing was seen.
      if (hasRead === false) this.countUnseen();
    } finally {
      this.isOpen = false;
    }
  }
}
