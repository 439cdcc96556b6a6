import { inject, linkedSignal, Service, signal } from '@angular/core';
import { modalOpener } from '../core/dialogs/modal-opener';
import { DataService } from '../core/rest/data.service';
import { SessionService } from '../core/rest/session.service';

/** Opens the screens of notifications and support, and counts what waits there. */
@Service()
export class NotificationsModals {
  private readonly ds = inject(DataService).background;
  private readonly open = modalOpener();
  private readonly openRequests = signal(0);
  private isOpen = false;

  /** The notifications that the user has not seen yet; the bells of all tabs show them. */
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

  /** All have been seen when the list closes. An open list is read anew. */
  openNotifications = () => void this.showNotifications();

  private async showNotifications() {
    this.openRequests.update((count) => count + 1);
    if (this.isOpen) return;
    this.isOpen = true;
    try {
      const { NotificationDispPage } = await import('./notification-disp.modal');
      const hasRead = await this.open<boolean>({
        component: NotificationDispPage,
        componentProps: { asked: this.openRequests },
      });
      this.unseenCount.set(0);
      // Nothing was shown that could have been seen.
      if (hasRead === false) this.countUnseen();
    } finally {
      this.isOpen = false;
    }
  }
}
