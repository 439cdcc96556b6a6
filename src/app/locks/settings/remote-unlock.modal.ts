import { Component, inject } from '@angular/core';
import { Say } from '../../core/dialogs/say.service';
import { BLEService } from '../../core/locks/ble.service';
import { LockAccess } from '../../core/locks/lock-access';
import { LockToggle, LockToggleSetting } from './lock-toggle';
import { ShownLock } from '../frame/shown-lock';
import { isLockRefusal } from '../frame/lock-timeout';

/** Whether a lock obeys when a gateway tells it to open. */
@Component({
  selector: 'page-remote-unlock',
  imports: [LockToggle],
  template: `<locks-toggle [setting]="setting" />`,
})
export class RemoteUnlockPage {
  private readonly ble = inject(BLEService);
  private readonly access = inject(LockAccess);
  private readonly lock = inject(ShownLock).record;
  private readonly say = inject(Say);
  protected readonly setting: LockToggleSetting = {
    heading: 'RemoteUnlockPage.title',
    label: 'RemoteUnlockPage.label',
    text: 'RemoteUnlockPage.text',
    savedText: 'RemoteUnlockPage.saved',
    read: (...access) => this.ble.tongTongGetRemoteUnlockState(...access),
    write: (on, lockData, lockMac) => {
      const change = this.ble.tongTongSetRemoteUnlockState(lockData, lockMac, on);
      // The lock has other access data then, also when it answers too late for the user.
      this.cloudUpdate = change
        .then((renewed) => this.saveAccessData(lockData, renewed))
        .catch((error) => {
          // It may have changed them, and nobody knows the new ones.
          if (!isLockRefusal(error))
            this.say.alert('RemoteUnlockPage.alert', 'RemoteUnlockPage.notTold');
          return false;
        });
      return change;
    },
    afterWrite: () => this.cloudUpdate,
  };
  private cloudUpdate = Promise.resolve(true);

  private async saveAccessData(before: string, lockData: string) {
    const isSaved = await this.access.saveRenewed(this.lock(), before, lockData);
    if (!isSaved) this.say.alert('RemoteUnlockPage.alert', 'RemoteUnlockPage.notTold');
    return isSaved;
  }
}
