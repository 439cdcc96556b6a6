import { Component, inject, input } from '@angular/core';
import { BLEService } from '../../core/locks/ble.service';
import { LockRecord } from '../../core/model/lock';
import { LockSwitch, LockSwitchSetting } from './lock-switch';
import { heard } from '../frame/silence';

/** Whether a lock makes sounds. */
@Component({
  selector: 'page-lock-sound',
  imports: [LockSwitch],
  template: `<locks-switch [lock]="lock()" [setting]="setting" />`,
})
export class LockSoundPage {
  readonly lock = input.required<LockRecord>();
  private readonly ble = inject(BLEService);
  protected readonly setting: LockSwitchSetting = {
    heading: 'LockSoundPage.title',
    label: 'LockSoundPage.audio',
    text: 'LockSoundPage.text',
    saved: 'LockSoundPage.saved',
    read: (...access) => this.ble.tongTongGetLockAudio(...access),
    write: (on, ...access) => heard(this.ble.tongTongSetLockAudio(on, ...access)).then(() => true),
  };
}
