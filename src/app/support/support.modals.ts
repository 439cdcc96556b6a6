import { inject, linkedSignal, Service } from '@angular/core';
import { notAvailable } from '../core/dialogs/not-available';
import { DataService } from '../core/rest/data.service';
import { SessionService } from '../core/rest/session.service';

/** Opens the screens of notifications and support, and counts what waits there. */
@Service()
export class SupportModals {
  private readonly ds = inject(DataService);
  private readonly notAvailable = notAvailable();

  /** The notifications that the user has not seen yet; the bells of all tabs show them. */
  readonly unseen = linkedSignal({
    source: inject(SessionService).ended,
    computation: () => 0,
  });

  countUnseen() {
    this.ds.getUnseenNotifications(
      (count) => this.unseen.set(count),
      (failure) => console.info('The notifications were not counted', failure),
    );
  }

  /** All have been seen when the list closes; `closed` follows only when it was shown. */
  openNotifications = (_closed?: () => void) => this.notAvailable();
}
