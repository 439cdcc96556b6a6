import { Component, inject, input, OnInit, signal } from '@angular/core';
import { IonItem } from '@ionic/angular/ion-item';
import { IonList } from '@ionic/angular/ion-list';
import { IonListHeader } from '@ionic/angular/ion-list-header';
import { IonToggle } from '@ionic/angular/ion-toggle';
import { TranslatePipe } from '@ngx-translate/core';
import { modalCloser } from '../../core/dialogs/modal-opener';
import { Say } from '../../core/dialogs/say.service';
import { exclusiveAction } from '../../core/pages/exclusive-request';
import { LockAccessArgs } from '../../platform/lock-vendor-sdk/lock-vendor-sdk';
import { LockFrame } from '../frame/lock-frame';
import { lockConnection } from '../frame/lock-connection';
import { isLockRefusal, isTimeout } from '../frame/lock-timeout';

/** An on/off setting that is stored in the lock. Texts are translation keys. */
export interface LockToggleSetting {
  heading: string;
  label: string;
  text: string;
  /** Toast after saving. */
  savedText: string;
  read: (...access: LockAccessArgs) => Promise<boolean>;
  /** Rejects if the lock refuses. */
  write: (on: boolean, ...access: LockAccessArgs) => Promise<unknown>;
  /** Runs after saving. Resolves to false after a failure, which the user has been told. */
  afterWrite?: () => Promise<boolean>;
}

/** Screen for one such setting. */
@Component({
  selector: 'locks-toggle',
  imports: [IonItem, IonList, IonListHeader, IonToggle, LockFrame, TranslatePipe],
  host: { style: 'display: contents' },
  template: `
    <locks-frame
      nextLabel="common.save"
      [title]="'LockFrame.title' | translate"
      [state]="connection.state()"
      [saving]="save.busy()"
      (next)="save()"
    >
      <ion-list>
        <ion-list-header>{{ setting().heading | translate }}</ion-list-header>
        <ion-item lines="none">
          <ion-toggle [checked]="isOn()" (ionChange)="isOn.set($event.detail.checked)">{{
            setting().label | translate
          }}</ion-toggle>
        </ion-item>
      </ion-list>
      <p class="note">{{ setting().text | translate }}</p>
    </locks-frame>
  `,
})
export class LockToggle implements OnInit {
  readonly setting = input.required<LockToggleSetting>();
  private readonly close = modalCloser();
  private readonly say = inject(Say);
  protected readonly connection = lockConnection('ETTGLA', { quiet: false });
  protected readonly isOn = signal(false);
  /** Value last read from the lock. */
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
    // Unchanged: another phone's change must not be overwritten.
    if (this.isOn() === this.savedValue) return this.close();
    if (await this.write(this.isOn())) {
      if ((await afterWrite?.()) ?? true) this.say.longToast(savedText);
      await this.close();
    } else {
      this.isOn.set(this.savedValue);
      this.say.longToast('LockFrame.failed');
    }
  });

  /** Resolves to whether the lock has the new value, which is read back after a lost connection. */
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
