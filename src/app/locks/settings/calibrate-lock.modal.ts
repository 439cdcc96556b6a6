import { Component, inject, OnInit, signal } from '@angular/core';
import { IonList } from '@ionic/angular/ion-list';
import { IonListHeader } from '@ionic/angular/ion-list-header';
import { TranslatePipe } from '@ngx-translate/core';
import { timeOutline } from 'ionicons/icons';
import { Say } from '../../core/dialogs/say.service';
import { timeText } from '../../core/language/localized-time';
import { BLEService } from '../../core/locks/ble.service';
import { Row } from '../../ui/row';
import { LockFrame } from '../frame/lock-frame';
import { Access, lockContact } from '../frame/lock-contact';

/** Shows what a lock's clock says, and sets it by the phone's. */
@Component({
  selector: 'page-calibrate-lock',
  imports: [IonList, IonListHeader, LockFrame, Row, TranslatePipe],
  template: `
    <locks-frame
      next="CalibrateLockPage.calibrate"
      [title]="'LockFrame.title' | translate"
      [icon]="icon"
      [moment]="contact.moment()"
      (goOn)="calibrateLockTime()"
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
  protected readonly contact = lockContact('ETTGL');
  protected readonly icon = timeOutline;
  protected readonly time = signal('');

  async ngOnInit() {
    const read = await this.contact.reach(this.ble.tongTongGetLockTime);
    if (!read) return;
    const time = timeText(Number(read.answer.timestamp) || undefined, 'lockClock');
    this.time.set(time || this.say.text('CalibrateLockPage.unknown'));
    this.contact.moment.set({ at: 'form' });
  }

  protected async calibrateLockTime() {
    const { moment, reach } = this.contact;
    const set = (...access: Access) => this.ble.tongTongSetLockTime(Date.now(), ...access);
    if (await reach(set, 'LockFrame.saving'))
      moment.set({ at: 'done', text: 'CalibrateLockPage.done' });
  }
}
