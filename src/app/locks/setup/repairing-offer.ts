import { inject, Service } from '@angular/core';
import { confirmDialog } from '../../core/dialogs/confirm-dialog';
import { UserDevice } from '../../core/model/device';
import { NavService } from '../../core/pages/nav.service';
import { deviceName } from '../../core/utils/devices';

/** Asks after the pairing page has closed, so it must not belong to that page. */
@Service()
export class RepairingOffer {
  private readonly confirm = confirmDialog();
  private readonly navCtrl = inject(NavService);

  /** Tells the user that the lock may not open remotely, and offers to pair it again. */
  async show(lock: UserDevice) {
    const wantsToPair = await this.confirm({
      head: 'PairLockPage.unfinished',
      text: 'PairLockPage.unfinishedText',
      ok: 'PairLockPage.pairAgain',
      values: { name: deviceName(lock) },
    });
    if (wantsToPair) await this.navCtrl.push('PairLockPage', { id: lock._id });
  }
}
