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
import { AccessArgs, lockConnection } from '../frame/lock-connection';
import { isLockRefusal, isTimeout } from '../frame/lock-timeout';

/** One thing that a lock does or does not, as the lock itself says; texts are keys of the dictionary. */
export interface LockToggleSetting {
  heading: string;
  label: string;
  text: string;
  /** What is said when the lock has taken it. */
  savedText: string;
  read: (...access: AccessArgs) => Promise<boolean>;
  /** Rejects when the lock does not take it. */
  write: (on: boolean, ...access: AccessArgs) => Promise<unknown>;
  /** What else has to follow; false when it went wrong, as the user knows then. */
  afterWrite?: () => Promise<boolean>;
}

/** The whole screen of such a setting: reads it, and writes it on "Save". */
@Component({
  selector: 'locks-toggle',
  imports: [IonItem, IonList, IonListHeader, IonToggle, LockFrame, TranslatePipe],
  host: { style: 'display: contents' },
  template: `
    @let of = setting();
    <locks-frame
      nextLabel="common.save"
      [title]="'LockFrame.title' | translate"
      [state]="connection.state()"
      [saving]="save.busy()"
      (next)="save()"
    >
      <ion-list>
        <ion-list-header>{{ of.heading | translate }}</ion-list-header>
        <ion-item lines="none">
          <ion-toggle [checked]="isOn()" (ionChange)="isOn.set($event.detail.checked)">{{
            of.label | translate
          }}</ion-toggle>
        </ion-item>
      </ion-list>
      <p class="note">{{ of.text | translate }}</p>
    </locks-frame>
  `,
})
export class LockToggle implements OnInit {
  readonly setting = input.required<LockToggleSetting>();
  private readonly close = modalCloser();
  private readonly say = inject(Say);
  protected readonly connection = lockConnection('ETTGLA', { quiet: false });
  protected readonly isOn = signal(false);
  /** What the lock itself said last. */
  private savedValue = false;

  async ngOnInit() {
    const result = await this.connection.runWithProgress(this.setting().read);
    if (!result) return;
    this.savedValue = result.answer;
    this.isOn.set(this.savedValue);
    this.connection.state.set({ phase: 'form' });
  }

  protected readonly save = exclusiveAction(async () => {
    const { afterWrite, savedText } = this.setting();
    // Another phone may have changed what is not touched here.
    if (this.isOn() === this.savedValue) return this.close();
    if (await this.write(this.isOn())) {
      if ((await afterWrite?.()) ?? true) this.say.longToast(savedText);
      await this.close();
    } else {
      this.isOn.set(this.savedValue);
      this.say.longToast('LockFrame.failed');
    }
  });

  /** Whether the lock has it so afterwards. When its link breaks, only its answer may have been lost. */
  private async write(on: boolean): Promise<boolean> {
    const { read, write } = this.setting();
    const { run } = this.connection;
    try {
      await run((...access) => write(on, ...access));
      return true;
    } catch (error) {
      if (!isLockRefusal(error) && !isTimeout(error))
        this.savedValue = await run(read).catch(() => this.savedValue);
      return !isLockRefusal(error) && this.savedValue === on;
    }
  }
}
