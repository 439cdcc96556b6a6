import { Component, computed, inject, input, OnInit, signal } from '@angular/core';
import { IonItem } from '@ionic/angular/ion-item';
import { IonList } from '@ionic/angular/ion-list';
import { IonListHeader } from '@ionic/angular/ion-list-header';
import { IonToggle } from '@ionic/angular/ion-toggle';
import { TranslatePipe } from '@ngx-translate/core';
import { modalCloser } from '../../core/dialogs/modal-opener';
import { Say } from '../../core/dialogs/say.service';
import { BLEService } from '../../core/locks/ble.service';
import { exclusiveAction } from '../../core/pages/exclusive-request';
import { DayChips } from '../../ui/day-chips';
import { Select } from '../../ui/select';
import { LockFrame } from '../frame/lock-frame';
import { lockConnection } from '../frame/lock-connection';
import { ShownLock } from '../frame/shown-lock';
import { isTimeout, isLockRefusal } from '../frame/lock-timeout';
import {
  toPassageConfig,
  isPassageModeOn,
  PassageMode,
  PassageConfig,
  toPassageMode,
} from './passage-mode';
import { PassageModeStore, appliedBy } from './passage-mode-store';

const hours = Array.from({ length: 24 }, (_, value) => ({
  label: String(value).padStart(2, '0'),
  value,
}));

/** The hours in which a lock stays open until it is closed by hand. */
@Component({
  selector: 'page-passage-mode',
  imports: [DayChips, IonItem, IonList, IonListHeader, IonToggle, LockFrame, Select, TranslatePipe],
  template: `
    <locks-frame
      nextLabel="common.save"
      [title]="'LockFrame.title' | translate"
      [state]="connection.state()"
      [canContinue]="isComplete()"
      [saving]="save.busy()"
      (next)="save()"
    >
      @let now = passageMode();
      <ion-list>
        <ion-list-header>{{ 'PassageModePage.title' | translate }}</ion-list-header>
        <ion-item lines="none">
          <ion-toggle [checked]="now.on" (ionChange)="change({ on: $event.detail.checked })">{{
            'PassageModePage.on' | translate
          }}</ion-toggle>
        </ion-item>
      </ion-list>
      <p class="note">{{ 'PassageModePage.text' | translate }}</p>
      @if (now.on) {
        <ion-list>
          <ion-item lines="none">
            <ion-toggle
              [checked]="now.allDay"
              (ionChange)="change({ allDay: $event.detail.checked })"
              >{{ 'PassageModePage.allDay' | translate }}</ion-toggle
            >
          </ion-item>
        </ion-list>
        <p class="note">{{ 'PassageModePage.allDayText' | translate }}</p>
        @if (!now.allDay) {
          <ion-list>
            <ui-select
              [label]="'PassageModePage.from' | translate"
              [placeholder]="'common.select' | translate"
              [choices]="hours"
              [value]="now.from"
              (chosen)="change({ from: $event })"
            />
            <ui-select
              lines="none"
              [label]="'PassageModePage.to' | translate"
              [placeholder]="'common.select' | translate"
              [choices]="hours"
              [value]="now.to"
              (chosen)="change({ to: $event })"
            />
          </ion-list>
        }
        <h2 class="group-heading">{{ 'PassageModePage.days' | translate }}</h2>
        @if (hasDays()) {
          <ui-day-chips
            [attr.aria-label]="'PassageModePage.days' | translate"
            [days]="now.days"
            (daysChange)="change({ days: $event })"
          />
        }
        <ion-list>
          <ion-item lines="none">
            <ion-toggle
              [checked]="now.autoUnlock"
              (ionChange)="change({ autoUnlock: $event.detail.checked })"
              >{{ 'PassageModePage.autoUnlock' | translate }}</ion-toggle
            >
          </ion-item>
        </ion-list>
        <p class="note">{{ 'PassageModePage.autoUnlockText' | translate }}</p>
      }
    </locks-frame>
  `,
  styles: `
    ui-day-chips {
      margin-bottom: var(--space-4);
    }
  `,
})
export class PassageModePage implements OnInit {
  /** The cloud tells the lock through the home's gateway, and not the phone over Bluetooth. */
  readonly byGateway = input(false);
  private readonly ble = inject(BLEService);
  private readonly close = modalCloser();
  private readonly id = inject(ShownLock).record()._id;
  private readonly store = inject(PassageModeStore);
  private readonly say = inject(Say);
  protected readonly connection = lockConnection('ETTGLA', { needsBluetooth: false });
  protected readonly hours = hours;
  /** What the lock had when it was last read. */
  private readonly savedConfig = signal(toPassageConfig(toPassageMode({})));
  /** What the user has not touched stays what others make of it. */
  private readonly changes = signal<Partial<PassageMode>>({});
  protected readonly passageMode = computed<PassageMode>(() => ({
    ...toPassageMode(this.savedConfig()),
    ...this.changes(),
  }));
  protected readonly hasDays = signal(false);
  /** Half of a time span is none. */
  protected readonly isComplete = computed(() => {
    const { on, allDay, from, to } = this.passageMode();
    return !on || allDay || (from !== undefined && to !== undefined);
  });

  async ngOnInit() {
    const { state, runWithProgress } = this.connection;
    if (!(await runWithProgress(async () => undefined))) return;
    if (await this.load()) return state.set({ phase: 'form' });
    const failure = {
      head: this.say.translate('common.error'),
      message: this.say.translate('LockFrame.timedOut'),
      code: 'ETTLPM101',
    };
    state.set({ phase: 'failed', failure, buttonLabel: 'LockFrame.goBack' });
  }

  private async load(): Promise<boolean> {
    const config = await this.store.load(this.id);
    if (!config) return false;
    this.savedConfig.update((known) => ({ ...known, ...config }));
    this.hasDays.set(!!config.weekDays);
    return true;
  }

  protected change = (values: Partial<PassageMode>) =>
    this.changes.update((changes) => ({ ...changes, ...values }));

  protected readonly save = exclusiveAction(async () => {
    if (!Object.keys(this.changes()).length) return this.close();
    // Another phone may have changed the rest.
    if (!(await this.load())) return;
    const config = toPassageConfig(this.passageMode());
    const isSaved = this.byGateway()
      ? await this.store.save(this.id, config, appliedBy.gateway)
      : await this.saveViaBluetooth(config);
    if (isSaved === undefined) this.say.alert('common.error', 'PassageModePage.unsure');
    else this.say.longToast(isSaved ? 'PassageModePage.saved' : 'LockFrame.failed');
    if (isSaved) await this.close();
  });

  private async saveViaBluetooth(config: Required<PassageConfig>): Promise<boolean | undefined> {
    const { id, store } = this;
    const savedConfig = this.savedConfig();
    // Should the application be closed meanwhile, nobody would know why the door stays open.
    if (isPassageModeOn(config)) store.keepPending(id, config, [savedConfig]);
    const isLockUpdated = await this.writeToLock(config);
    if (isLockUpdated) store.keepPending(id, config, [savedConfig]);
    else if (isLockUpdated === false && isPassageModeOn(config))
      store.keepPending(id, savedConfig, [config]);
    const isCloudUpdated = isLockUpdated && (await store.save(id, config, appliedBy.phone));
    if (isLockUpdated && !isCloudUpdated) {
      const isReverted = isPassageModeOn(config) && (await this.writeToLock(savedConfig));
      if (isPassageModeOn(config) && !isReverted)
        this.say.alert('common.error', 'PassageModePage.staysOpen');
      if (isReverted) store.keepPending(id, savedConfig, [config]);
    }
    void store.sendPending();
    return isLockUpdated && !!isCloudUpdated;
  }

  /** Answers whether the lock has taken it; undefined when it does not say so. */
  private async writeToLock(
    config: Required<PassageConfig>,
    isRetry = false,
  ): Promise<boolean | undefined> {
    const { startDate, endDate, weekDays } = config;
    try {
      await this.connection.run((...access) =>
        isPassageModeOn(config)
          ? this.ble.tongTongSetPassageMode(startDate, endDate, weekDays, ...access)
          : this.ble.tongTongClearPassageMode(...access),
      );
      return true;
    } catch (error) {
      if (isLockRefusal(error)) return false;
      // When the link breaks, only the answer may have been lost: told once more, the lock says so.
      return isRetry || isTimeout(error) ? undefined : this.writeToLock(config, true);
    }
  }
}
