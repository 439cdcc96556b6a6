import { Component, inject, input } from '@angular/core';
import { Say } from '../../core/dialogs/say.service';
import { BLEService } from '../../core/locks/ble.service';
import { LockFinder } from '../../core/locks/lock-finder';
import { LockRecord } from '../../core/model/lock';
import { LockSwitch, LockSwitchSetting } from './lock-switch';
import { heard } from '../frame/silence';

/** Whether a lock obeys when a gateway tells it to open. */
@Component({
  selector: 'page-remote-unlock',
  imports: [LockSwitch],
  template: `<locks-switch [lock]="lock()" [setting]="setting" />`,
})
export class RemoteUnlockPage {
  readonly lock = input.required<LockRecord>();
  private readonly ble = inject(BLEService);
  private readonly finder = inject(LockFinder);
  private readonly say = inject(Say);
  protected readonly setting: LockSwitchSetting = {
    heading: 'RemoteUnlockPage.title',
    label: 'RemoteUnlockPage.label',
    text: 'RemoteUnlockPage.text',
    saved: 'RemoteUnlockPage.saved',
    read: (...access) => this.ble.tongTongGetRemoteUnlockState(...access),
    write: async (on, lockData, lockMac) => {
      const change = this.ble.tongTongSetRemoteUnlockState(lockData, lockMac, on);
      // The lock has other access data then, also when it answers too late for the user.
      const told = change.then((renewed) => this.tellCloud(lockData, renewed)).catch(() => false);
      await heard(change);
      return told;
    },
  };

  private async tellCloud(before: string, lockData: string) {
    const isKnown = await this.finder.renew(this.lock(), before, lockData);
    if (!isKnown) this.say.alert('RemoteUnlockPage.alert', 'RemoteUnlockPage.notTold');
    return isKnown;
  }
}
