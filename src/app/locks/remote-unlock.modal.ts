/*
 * Lets the user see and change whether the lock accepts remote unlocking. LockSwitch does the work
 * on screen and calls the two functions in the setting, which talk to the lock over Bluetooth.
 * Writing yields new lock data, which is then passed on to the cloud.
 */
import { Component, inject, input } from '@angular/core';
import { Say } from '../core/dialogs/say.service';
import { BLEService } from '../core/locks/ble.service';
import { TT_API_INTENTS } from '../core/locks/lock-intents';
import { LockRecord } from '../core/model/lock';
import { DataService } from '../core/rest/data.service';
import { LocalService } from '../core/storage/local.service';
import { LockSwitch, LockSwitchSetting } from './lock-switch';

/** Whether a lock obeys when a gateway tells it to open. */
@Component({
  selector: 'page-remote-unlock',
  imports: [LockSwitch],
  template: `<locks-switch [lock]="lock()" [setting]="setting" />`,
})
export class RemoteUnlockPage {
  readonly lock = input.required<LockRecord>();
  private readonly ble = inject(BLEService);
  private readonly ds = inject(DataService);
  private readonly local = inject(LocalService);
  private readonly say = inject(Say);
  protected readonly setting: LockSwitchSetting = {
    heading: 'RemoteUnlockPage.title',
    label: 'RemoteUnlockPage.label',
    text: 'RemoteUnlockPage.text',
    saved: 'RemoteUnlockPage.saved',
    read: (...access) => this.ble.tongTongGetRemoteUnlockState(...access),
    // The cloud is told only after the lock has accepted the change; if the lock call rejects,
    // tellCloud is not reached and LockSwitch handles the error.
    write: async (on, ...access) =>
      this.tellCloud(await this.ble.tongTongSetRemoteUnlockState(...access, on)),
  };

  /** The lock has other access data now. Nobody waits for the cloud, which tells by itself when it refuses. */
  private tellCloud(lockData: string) {
    // The lock input is read here, at call time, because a required input throws if it is read
    // before Angular has set it.
    this.ds.postTongTongApi(
      {
        intent: TT_API_INTENTS.UPDATELOCKDATA,
        home_id: this.local.getCurrentHome() ?? '',
        UDid: this.lock()._id,
        lockData,
      },
      () => undefined,
      () => this.say.alert('RemoteUnlockPage.alert', 'RemoteUnlockPage.notTold'),
    );
  }
}
