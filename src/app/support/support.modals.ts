import { Service } from '@angular/core';
import { notAvailable } from '../core/dialogs/not-available';

/** Opens the screens of notifications and support. */
@Service()
export class SupportModals {
  private readonly notAvailable = notAvailable();

  /** `closed` follows only when the list was shown. */
  openNotifications = (_closed?: () => void) => this.notAvailable();
}
