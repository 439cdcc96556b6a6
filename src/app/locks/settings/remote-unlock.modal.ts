/*
 * Supplies the shared toggle component with the texts and the two Bluetooth calls for remote
 * unlocking. Writing returns renewed access data, which is saved before the write counts as done.
 */
import { Component, inject } from '@angular/core';
import { Say } from '../../core/dialogs/say.service';
import { BLEService } from '../../core/locks/ble.service';
import { LockAccess } from '../../core/locks/lock-access';
import { LockToggle, LockToggleSetting } from './lock-toggle';
import { ShownLock } from '../frame/shown-lock';

/** Allows or forbids unlocking through a gateway. */
@Component({
  selector: 'page-remote-unlock',
  imports: [LockToggle],
  template: `<locks-toggle [setting]="setting" />`,
})
export class RemoteUnlockPage {
  private readonly ble = inject(BLEService);
  private readonly access = inject(LockAccess);
  /**
   * The signal itself, so the record is read when the data is saved.
   */
  private readonly lock = inject(ShownLock).record;
  private readonly say = inject(Say);
  protected readonly setting: LockToggleSetting = {
    heading: 'RemoteUnlockPage.title',
    label: 'RemoteUnlockPage.label',
    text: 'RemoteUnlockPage.text',
    savedText: 'RemoteUnlockPage.saved',
    read: (...access) => this.ble.tongTongGetRemoteUnlockState(...access),
    // The lock changes its access data, even if it responds too late for the screen.
    write: async (on, lockData, lockMac) =>
      this.saveAccessData(
        lockData,
        await this.ble.tongTongSetRemoteUnlockState(lockData, lockMac, on),
      ),
    changesAccess: true,
  };

  private async saveAccessData(before: string, lockData: string) {
    // Both versions are passed on: the data that the command was sent with and the data that the
    // lock returned.
    const isSaved = await this.access.saveRenewed(this.lock(), before, lockData);
    if (!isSaved) this.say.alert('RemoteUnlockPage.alert', 'RemoteUnlockPage.notTold');
    // Becomes the result of write, so a failed save is not reported as success, although the lock
    // has already changed.
    return isSaved;
  }
}
