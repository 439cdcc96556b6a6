/*
 * Lets the user choose a delay of 15, 30 or 60 seconds or type another one, and stores it in two
 * steps. The delay is written to the lock over Bluetooth first, and only if that succeeds is it
 * saved to the cloud. The signals choice and customValue feed the computed seconds, which enables
 * the frame's button and supplies the value to write.
 */
import { Component, computed, inject, signal } from '@angular/core';
import { IonInput } from '@ionic/angular/ion-input';
import { IonItem } from '@ionic/angular/ion-item';
import { IonList } from '@ionic/angular/ion-list';
import { IonListHeader } from '@ionic/angular/ion-list-header';
import { TranslatePipe } from '@ngx-translate/core';
import { timerOutline } from 'ionicons/icons';
import { Say } from '../../core/dialogs/say.service';
import { BLEService } from '../../core/locks/ble.service';
import { TT_API_INTENTS } from '../../core/locks/lock-intents';
import { DataService } from '../../core/rest/data.service';
import { Select } from '../../ui/select';
import { LockAccessArgs } from '../../platform/lock-vendor-sdk/lock-vendor-sdk';
import { LockFrame } from '../frame/lock-frame';
import { cloudErrorMessage } from '../frame/lock-action-state';
import { lockConnection } from '../frame/lock-connection';
import { ShownLock } from '../frame/shown-lock';

/**
 * Inclusive: 5 is accepted, 4 is not.
 */
const minSeconds = 5;

/** Sets the delay after which a lock locks itself. */
@Component({
  selector: 'app-auto-locktime',
  imports: [IonInput, IonItem, IonList, IonListHeader, LockFrame, Select, TranslatePipe],
  template: `
    <locks-frame
      nextLabel="common.next"
      [title]="'LockFrame.title' | translate"
      [icon]="icon"
      [state]="connection.state()"
      [canContinue]="seconds() !== undefined"
      (next)="formDone()"
    >
      <ion-list>
        <ion-list-header>{{ 'AutoLockTimePage.title' | translate }}</ion-list-header>
        <ui-select
          lines="none"
          [label]="'AutoLockTimePage.time' | translate"
          [placeholder]="'common.select' | translate"
          [choices]="choices"
          [value]="choice()"
          (chosen)="choice.set($event)"
        />
      </ion-list>
      <p class="note">{{ 'AutoLockTimePage.text' | translate }}</p>
      @if (choice() === 'custom') {
        <ion-list>
          <ion-item lines="none">
            <ion-input
              inputmode="decimal"
              [label]="'AutoLockTimePage.custom' | translate"
              [value]="customValue()"
              (ionInput)="customValue.set($event.detail.value ?? '')"
            />
          </ion-item>
        </ion-list>
        <p class="note">{{ 'AutoLockTimePage.customText' | translate }}</p>
      }
    </locks-frame>
  `,
})
export class AutoLockTimePage {
  private readonly ble = inject(BLEService);
  private readonly ds = inject(DataService);
  private readonly say = inject(Say);
  private readonly lock = inject(ShownLock);
  protected readonly connection = lockConnection('ETTSAL');
  protected readonly icon = timerOutline;

  /**
   * The preset values are the seconds themselves, while 'custom' is a marker that shows the input
   * field. The labels are translated once, when the page is created.
   */
  protected readonly choices = [
    ...[15, 30, 60].map((value) => ({
      label: this.say.translate('AutoLockTimePage.seconds', { value }),
      value,
    })),
    { label: this.say.translate('AutoLockTimePage.customTime'), value: 'custom' as const },
  ];
  protected readonly choice = signal<number | 'custom' | undefined>(undefined);
  protected readonly customValue = signal<string | number>('');
  /**
   * Undefined means that nothing has been chosen or typed yet, which keeps the button disabled.
   * Typed text is only converted here, not checked: "20" gives 20, but "abc" gives NaN, which
   * still enables the button and is turned down in formDone.
   */
  protected readonly seconds = computed(() => {
    const choice = this.choice();
    if (choice !== 'custom') return choice;
    // As a string, a numeric 0 counts as typed input and gets the message about the minimum,
    // instead of being taken for an empty field.
    const customValue = String(this.customValue());
    return customValue ? Number(customValue) : undefined;
  });

  protected async formDone() {
    const seconds = this.seconds();
    if (seconds === undefined) return;
    // Written as a negation to catch NaN as well: NaN >= 5 is false, so the alert appears, whereas
    // a test for seconds < 5 would let NaN through to the lock.
    if (!(seconds >= minSeconds))
      return this.say.alert('AutoLockTimePage.invalid', 'AutoLockTimePage.tooShort');
    const write = (...access: LockAccessArgs) =>
      this.ble.tongTongSetAutoLockTime(seconds, ...access);
    // Without a result the lock has not confirmed the new delay, so the cloud must not be told
    // about it.
    if (await this.connection.runWithProgress(write)) this.saveToCloud(seconds);
  }

  /**
   * Kept apart from the write to the lock so that a retry repeats the cloud request alone, with
   * the same seconds and without another Bluetooth connection.
   */
  private saveToCloud(seconds: number) {
    const { state, toFailedState } = this.connection;
    const retry = () => this.saveToCloud(seconds);
    // Set on each attempt, since a retry starts from the failed view.
    state.set({ phase: 'busy', text: 'LockFrame.saving' });
    this.ds.postTongTongApi(
      {
        intent: TT_API_INTENTS.SET_AUTOLOCKTIME,
        UDid: this.lock.record()._id,
        type: 1,
        seconds,
        home_id: this.lock.homeId,
      },
      () => state.set({ phase: 'done', text: 'AutoLockTimePage.done' }),
      (failure) => state.set(toFailedState('cloud', { detail: cloudErrorMessage(failure), retry })),
      false,
      true,
    );
  }
}
