import { Component, DestroyRef, inject, input, OnInit, signal } from '@angular/core';
import { IonItem } from '@ionic/angular/ion-item';
import { IonList } from '@ionic/angular/ion-list';
import { IonListHeader } from '@ionic/angular/ion-list-header';
import { IonToggle } from '@ionic/angular/ion-toggle';
import { TranslatePipe } from '@ngx-translate/core';
import { modalCloser } from '../../core/dialogs/modal-opener';
import { Say } from '../../core/dialogs/say.service';
import { exclusiveAction } from '../../core/pages/exclusive-request';
import { LockAccessArgs } from '../../platform/lock-vendor-sdk/lock-vendor-sdk';
import { accessLostText } from '../../core/locks/lock-refusals';
import { isAccessLost } from '../frame/access-check';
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
  /** Rejects if the lock refuses; resolves to false if the user has been told about another problem. */
  write: (on: boolean, ...access: LockAccessArgs) => Promise<unknown>;
  /** `write` changes the access data: if the response is lost, the lock may refuse all phones. */
  changesAccess?: boolean;
}

/** Unknown: the failure is shown instead of the form. */
type WriteResult = 'saved' | 'saved with problems' | 'refused' | 'unknown';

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
  private readonly destroyRef = inject(DestroyRef);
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
    // Unchanged: another phone's change must not be overwritten.
    if (this.isOn() === this.savedValue) return this.close();
    return this.finish(await this.write(this.isOn()));
  });

  private async finish(result: WriteResult) {
    if (result === 'saved') this.say.longToast(this.setting().savedText);
    if (result === 'saved' || result === 'saved with problems') return this.close();
    this.isOn.set(this.savedValue);
    if (result === 'refused') this.say.longToast('LockFrame.failed');
  }

  private async write(on: boolean): Promise<WriteResult> {
    const { changesAccess, read, write } = this.setting();
    const { run } = this.connection;
    try {
      const isComplete = await run((...access) => write(on, ...access));
      return isComplete === false ? 'saved with problems' : 'saved';
    } catch (error) {
      if (isAccessLost(error)) return this.showFailure(on, error);
      if (isLockRefusal(error)) return 'refused';
      if (changesAccess) return this.checkAccess(on);
      // The lock may have accepted it before the connection was lost.
      if (!isTimeout(error)) this.savedValue = await run(read).catch(() => this.savedValue);
      return this.savedValue === on ? 'saved' : 'refused';
    }
  }

  /** Asks the lock with the known access data after a lost response. */
  private async checkAccess(on: boolean): Promise<WriteResult> {
    const { run, state } = this.connection;
    state.set({ phase: 'busy', text: 'LockFrame.connecting' });
    try {
      this.savedValue = await run(this.setting().read);
      state.set({ phase: 'form' });
      return this.savedValue === on ? 'saved' : 'refused';
    } catch (error) {
      return this.showFailure(on, error);
    }
  }

  private showFailure(on: boolean, error: unknown): WriteResult {
    const { state, toFailedState } = this.connection;
    const isLost = isAccessLost(error);
    const detail = isLost ? accessLostText : 'RemoteUnlockPage.unconfirmed';
    const retry = async () => this.finish(await this.checkAccess(on));
    const failed = toFailedState('refused', { detail, ...(!isLost && { retry }) });
    state.set(isLost ? failed : { ...failed, buttonLabel: 'common.retry' });
    if (this.destroyRef.destroyed) this.say.alert('common.error', detail);
    return 'unknown';
  }
}
