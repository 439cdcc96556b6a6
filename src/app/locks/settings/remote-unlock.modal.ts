import { Component, inject } from '@angular/core';
import { Say } from '../../core/dialogs/say.service';
import { BLEService } from '../../core/locks/ble.service';
import { LockAccess } from '../../core/locks/lock-access';
import { LockSwitch, LockSwitchSetting } from './lock-switch';
import { ShownLock } from '../frame/shown-lock';
import { isLockRefusal } from '../frame/lock-answers';

/** Whether a lock obeys when a gateway tells it to open. */
@Component({
  selector: 'page-remote-unlock',
  imports: [LockSwitch],
  template: `<locks-switch [setting]="setting" />`,
})
export class RemoteUnlockPage {
  private readonly ble = inject(BLEService);
  private readonly access = inject(LockAccess);
  private readonly lock = inject(ShownLock).record;
  private readonly say = inject(Say);
  protected readonly setting: LockSwitchSetting = {
    heading: 'RemoteUnlockPage.title',
    label: 'RemoteUnlockPage.label',
    text: 'RemoteUnlockPage.text',
    saved: 'RemoteUnlockPage.saved',
    read: (...access) => this.ble.tongTongGetRemoteUnlockState(...access),
    write: (on, lockData, lockMac) => {
      const change = this.ble.tongTongSetRemoteUnlockState(lockData, lockMac, on);
      // The lock has other access data then, also when it answers too late for the user.
      this.told = change
        .then((renewed) => this.tellCloud(lockData, renewed))
        .catch((error) => {
          // It may have changed them, and nobody knows the new ones.
          if (!isLockRefusal(error))
            this.say.alert('RemoteUnlockPage.alert', 'RemoteUnlockPage.notTold');
          return false;
        });
      return change;
    },
    recorded: () => this.told,
  };
  private told = Promise.resolve(true);

  private async tellCloud(before: string, lockData: string) {
    const isKnown = await this.access.saveRenewed(this.lock(), before, lockData);
    if (!isKnown) this.say.alert('RemoteUnlockPage.alert', 'RemoteUnlockPage.notTold');
    return isKnown;
  }
}
