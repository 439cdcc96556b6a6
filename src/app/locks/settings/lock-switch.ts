import { Component, inject, input, OnInit, signal } from '@angular/core';
import { IonItem } from '@ionic/angular/ion-item';
import { IonList } from '@ionic/angular/ion-list';
import { IonListHeader } from '@ionic/angular/ion-list-header';
import { IonToggle } from '@ionic/angular/ion-toggle';
import { TranslatePipe } from '@ngx-translate/core';
import { modalCloser } from '../../core/dialogs/modal-opener';
import { Say } from '../../core/dialogs/say.service';
import { LockRecord } from '../../core/model/lock';
import { LockFrame } from '../frame/lock-frame';
import { Access, lockContact } from '../frame/lock-contact';

/** One thing that a lock does or does not, as the lock itself says; texts are keys of the dictionary. */
export interface LockSwitchSetting {
  heading: string;
  label: string;
  text: string;
  /** What is said when the lock has taken it. */
  saved: string;
  read: (...access: Access) => Promise<boolean>;
  /** Rejects when the lock does not take it; false when the user knows already what else went wrong. */
  write: (on: boolean, ...access: Access) => Promise<boolean>;
}

/** The whole screen of such a setting: reads it, and writes it on "Save". */
@Component({
  selector: 'locks-switch',
  imports: [IonItem, IonList, IonListHeader, IonToggle, LockFrame, TranslatePipe],
  host: { style: 'display: contents' },
  template: `
    @let of = setting();
    <locks-frame
      next="common.save"
      [title]="'LockFrame.title' | translate"
      [moment]="visit.moment()"
      [saving]="saving()"
      (goOn)="save()"
    >
      <ion-list>
        <ion-list-header>{{ of.heading | translate }}</ion-list-header>
        <ion-item lines="none">
          <ion-toggle [checked]="on()" (ionChange)="on.set($event.detail.checked)">{{
            of.label | translate
          }}</ion-toggle>
        </ion-item>
      </ion-list>
      <p class="note">{{ of.text | translate }}</p>
    </locks-frame>
  `,
})
export class LockSwitch implements OnInit {
  readonly lock = input.required<LockRecord>();
  readonly setting = input.required<LockSwitchSetting>();
  private readonly close = modalCloser();
  private readonly say = inject(Say);
  protected readonly visit = lockContact('ETTGLA', { quiet: false });
  protected readonly on = signal(false);
  protected readonly saving = signal(false);
  /** What the lock itself said last. */
  private known = false;
  private access: Access | undefined;

  async ngOnInit() {
    const read = await this.visit.reach(this.lock(), this.setting().read);
    if (!read) return;
    this.access = read.access;
    this.known = read.answer;
    this.on.set(this.known);
    this.visit.moment.set({ at: 'form' });
  }

  protected async save() {
    if (this.saving()) return;
    this.saving.set(true);
    const { write, saved } = this.setting();
    try {
      if (await write(this.on(), ...this.access!)) this.say.longToast(saved);
      await this.close();
    } catch {
      this.on.set(this.known);
      this.say.longToast('LockFrame.failed');
    } finally {
      this.saving.set(false);
    }
  }
}
