/*
 * Reads the lock's clock over Bluetooth when the page opens, shows it, and on request sets it to
 * the phone's time. Both steps run through the connection, whose state decides what the frame
 * displays: the form appears after a successful reading, and the final text after a successful
 * write.
 */
import { Component, inject, OnInit, signal } from '@angular/core';
import { IonList } from '@ionic/angular/ion-list';
import { IonListHeader } from '@ionic/angular/ion-list-header';
import { TranslatePipe } from '@ngx-translate/core';
import { timeOutline } from 'ionicons/icons';
import { Say } from '../../core/dialogs/say.service';
import { formatTime } from '../../core/language/localized-time';
import { BLEService } from '../../core/locks/ble.service';
import { Row } from '../../ui/row';
import { LockAccessArgs } from '../../platform/lock-vendor-sdk/lock-vendor-sdk';
import { LockFrame } from '../frame/lock-frame';
import { lockConnection } from '../frame/lock-connection';

/** Shows the lock's clock, and sets it to the phone's time. */
@Component({
  selector: 'page-calibrate-lock',
  imports: [IonList, IonListHeader, LockFrame, Row, TranslatePipe],
  template: `
    <locks-frame
      nextLabel="CalibrateLockPage.calibrate"
      [title]="'LockFrame.title' | translate"
      [icon]="icon"
      [state]="connection.state()"
      (next)="calibrateLockTime()"
    >
      <ion-list>
        <ion-list-header>{{ 'CalibrateLockPage.title' | translate }}</ion-list-header>
        <ui-row lines="none" [label]="'CalibrateLockPage.time' | translate" [value]="time()" />
      </ion-list>
      <p class="note">{{ 'CalibrateLockPage.text' | translate }}</p>
    </locks-frame>
  `,
})
export class CalibrateLockPage implements OnInit {
  private readonly ble = inject(BLEService);
  private readonly say = inject(Say);
  protected readonly connection = lockConnection('ETTGL');
  protected readonly icon = timeOutline;
  protected readonly time = signal('');

  async ngOnInit() {
    const result = await this.connection.runWithProgress(this.ble.tongTongGetLockTime);
    if (!result) return;
    // A missing, zero or non-numeric timestamp becomes undefined. If no time text results, the
    // page says that the time is unknown, and the form still opens so that the clock can be set.
    const time = formatTime(Number(result.answer.timestamp) || undefined, 'lockClock');
    this.time.set(time || this.say.translate('CalibrateLockPage.unknown'));
    this.connection.state.set({ phase: 'form' });
  }

  protected async calibrateLockTime() {
    const { state, runWithProgress } = this.connection;
    // Date.now() is called inside the function, when the connection runs it. Taken before
    // connecting, the time would already be old by the time it reached the lock.
    const write = (...access: LockAccessArgs) =>
      this.ble.tongTongSetLockTime(Date.now(), ...access);
    if (await runWithProgress(write, 'LockFrame.saving'))
      state.set({ phase: 'done', text: 'CalibrateLockPage.done' });
  }
}
