/*
 * Describes the lock's sound setting for LockToggle, which shows the screen and calls the
 * Bluetooth functions given here.
 */
import { Component, inject } from '@angular/core';
import { BLEService } from '../../core/locks/ble.service';
import { LockToggle, LockToggleSetting } from './lock-toggle';

/** Turns the lock's sounds on or off. */
@Component({
  selector: 'page-lock-sound',
  imports: [LockToggle],
  template: `<locks-toggle [setting]="setting" />`,
})
export class LockSoundPage {
  private readonly ble = inject(BLEService);
  /**
   * As changesAccess is not set, LockToggle may simply read the value again after a broken
   * connection to see whether it was saved.
   */
  protected readonly setting: LockToggleSetting = {
    heading: 'LockSoundPage.title',
    label: 'LockSoundPage.audio',
    text: 'LockSoundPage.text',
    savedText: 'LockSoundPage.saved',
    read: (...access) => this.ble.tongTongGetLockAudio(...access),
    write: (on, ...access) => this.ble.tongTongSetLockAudio(on, ...access),
  };
}
