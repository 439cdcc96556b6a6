import { Component, inject, input, OnInit, signal } from '@angular/core';
import { IonItem } from '@ionic/angular/ion-item';
import { IonList } from '@ionic/angular/ion-list';
import { IonListHeader } from '@ionic/angular/ion-list-header';
import { IonToggle } from '@ionic/angular/ion-toggle';
import { TranslatePipe } from '@ngx-translate/core';
import { modalCloser } from '../../core/dialogs/modal-opener';
import { Say } from '../../core/dialogs/say.service';
import { exclusiveAction } from '../../core/pages/exclusive-request';
import { LockFrame } from '../frame/lock-frame';
import { AccessArgs, lockConnection } from '../frame/lock-contact';
import { isLockRefusal, isTimeout } from '../frame/lock-answers';

/** One thing that a lock does or does not, as the lock itself says; texts are keys of the dictionary. */
export interface LockSwitchSetting {
  heading: string;
  label: string;
  text: string;
  /** What is said when the lock has taken it. */
  saved: string;
  read: (...access: AccessArgs) => Promise<boolean>;
  /** Rejects when the lock does not take it. */
  write: (on: boolean, ...access: AccessArgs) => Promise<unknown>;
  /** What else has to follow; false when it went wrong, as the user knows then. */
  recorded?: () => Promise<boolean>;
}

/** The whole screen of such a setting: reads it, and writes it on "Save". */
@Component({
  selector: 'locks-switch',
  imports: [IonItem, IonList, IonListHeader, IonToggle, LockFrame, TranslatePipe],
  host: { style: 'display: contents' },
  template: `
    @let of = setting();
    <locks-frame
      nextLabel="common.save"
      [title]="'LockFrame.title' | translate"
      [state]="contact.state()"
      [saving]="save.busy()"
      (next)="save()"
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
  readonly setting = input.required<LockSwitchSetting>();
  private readonly close = modalCloser();
  private readonly say = inject(Say);
  protected readonly contact = lockConnection('ETTGLA', { quiet: false });
  protected readonly on = signal(false);
  /** What the lock itself said last. */
  private known = false;

  async ngOnInit() {
    const read = await this.contact.runWithProgress(this.setting().read);
    if (!read) return;
    this.known = read.answer;
    this.on.set(this.known);
    this.contact.state.set({ phase: 'form' });
  }

  protected readonly save = exclusiveAction(async () => {
    const { recorded, saved } = this.setting();
    // Another phone may have changed what is not touched here.
    if (this.on() === this.known) return this.close();
    if (await this.write(this.on())) {
      if ((await recorded?.()) ?? true) this.say.longToast(saved);
      await this.close();
    } else {
      this.on.set(this.known);
      this.say.longToast('LockFrame.failed');
    }
  });

  /** Whether the lock has it so afterwards. When its link breaks, only its answer may have been lost. */
  private async write(on: boolean): Promise<boolean> {
    const { read, write } = this.setting();
    const { run } = this.contact;
    try {
      await run((...access) => write(on, ...access));
      return true;
    } catch (error) {
      if (!isLockRefusal(error) && !isTimeout(error))
        this.known = await run(read).catch(() => this.known);
      return !isLockRefusal(error) && this.known === on;
    }
  }
}
