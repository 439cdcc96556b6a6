/*
 * Lets the user edit the hours and days in which a lock stays open, and saves them through a
 * gateway or over Bluetooth. The store supplies the last known settings, formDraft lays the user's
 * changes over them, and the result is converted back to the stored format when saving. A
 * Bluetooth save has to reach both the lock and the cloud, so the page records in the store what
 * the cloud may still be missing. Outcomes have three values throughout: true, false, and
 * undefined when nobody knows.
 */
import { Component, computed, inject, input, OnInit, signal } from '@angular/core';
import { IonItem } from '@ionic/angular/ion-item';
import { IonList } from '@ionic/angular/ion-list';
import { IonListHeader } from '@ionic/angular/ion-list-header';
import { IonToggle } from '@ionic/angular/ion-toggle';
import { TranslatePipe } from '@ngx-translate/core';
import { modalCloser } from '../../core/dialogs/modal-opener';
import { Say } from '../../core/dialogs/say.service';
import { BLEService } from '../../core/locks/ble.service';
import { formDraft } from '../../core/pages/form-draft';
import { exclusiveAction } from '../../core/pages/exclusive-request';
import { DayChips } from '../../ui/day-chips';
import { Select } from '../../ui/select';
import { accessLostText } from '../../core/locks/lock-refusals';
import { isAccessLost } from '../frame/access-check';
import { LockFrame } from '../frame/lock-frame';
import { lockConnection } from '../frame/lock-connection';
import { ShownLock } from '../frame/shown-lock';
import { isTimeout, isLockRefusal } from '../frame/lock-timeout';
import { toPassageConfig, isPassageModeOn, PassageConfig, toPassageMode } from './passage-mode';
import { PassageModeStore, appliedBy } from './passage-mode-store';

/**
 * Labels run from 00 to 23, while the values are the plain hours that the draft uses. Choosing 08
 * gives 8, which toPassageConfig turns into 480 minutes.
 */
const hours = Array.from({ length: 24 }, (_, value) => ({
  label: String(value).padStart(2, '0'),
  value,
}));

/** Passage mode: the hours in which the lock stays open. */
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
      @let mode = draft();
      <ion-list>
        <ion-list-header>{{ 'PassageModePage.title' | translate }}</ion-list-header>
        <ion-item lines="none">
          <ion-toggle
            [checked]="mode.on"
            (ionChange)="draft.change({ on: $event.detail.checked })"
            >{{ 'PassageModePage.on' | translate }}</ion-toggle
          >
        </ion-item>
      </ion-list>
      <p class="note">{{ 'PassageModePage.text' | translate }}</p>
      @if (isUnconfirmed()) {
        <p class="note" role="status">{{ 'PassageModePage.unconfirmed' | translate }}</p>
      }
      @if (mode.on) {
        <ion-list>
          <ion-item lines="none">
            <ion-toggle
              [checked]="mode.allDay"
              (ionChange)="draft.change({ allDay: $event.detail.checked })"
              >{{ 'PassageModePage.allDay' | translate }}</ion-toggle
            >
          </ion-item>
        </ion-list>
        <p class="note">{{ 'PassageModePage.allDayText' | translate }}</p>
        @if (!mode.allDay) {
          <ion-list>
            <ui-select
              [label]="'PassageModePage.from' | translate"
              [placeholder]="'common.select' | translate"
              [choices]="hours"
              [value]="mode.from"
              (chosen)="draft.change({ from: $event })"
            />
            <ui-select
              lines="none"
              [label]="'PassageModePage.to' | translate"
              [placeholder]="'common.select' | translate"
              [choices]="hours"
              [value]="mode.to"
              (chosen)="draft.change({ to: $event })"
            />
          </ion-list>
        }
        <h2 class="group-heading">{{ 'PassageModePage.days' | translate }}</h2>
        @if (hasDays()) {
          <ui-day-chips
            [attr.aria-label]="'PassageModePage.days' | translate"
            [days]="mode.days"
            (daysChange)="draft.change({ days: $event })"
          />
        }
        <ion-list>
          <ion-item lines="none">
            <ion-toggle
              [checked]="mode.autoUnlock"
              (ionChange)="draft.change({ autoUnlock: $event.detail.checked })"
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
  /** The cloud updates the lock through a gateway instead of the phone over Bluetooth. */
  readonly byGateway = input(false);
  private readonly ble = inject(BLEService);
  private readonly close = modalCloser();
  /**
   * Key for everything the store keeps per lock: the queue of saves, the pending values and the
   * unconfirmed ones.
   */
  private readonly id = inject(ShownLock).record()._id;
  private readonly store = inject(PassageModeStore);
  private readonly say = inject(Say);
  protected readonly connection = lockConnection('ETTGLA', { needsBluetooth: false });
  protected readonly hours = hours;
  /** The lock's last known settings. */
  private readonly savedConfig = signal(toPassageConfig(toPassageMode({})));
  /**
   * Built from savedConfig, so after a reload the fields that the user has not touched carry the
   * newer values.
   */
  protected readonly draft = formDraft(() => toPassageMode(this.savedConfig()));
  /**
   * Whether the lock supports days. An empty list still counts as support; undefined does not.
   */
  protected readonly hasDays = signal(false);
  /**
   * Describes the latest write to the lock, and is read by saveDraft to choose the message.
   */
  private isAccessLost = false;
  /** The lock may have other settings, since a change was not answered. */
  protected readonly isUnconfirmed = computed(() => this.store.isUnconfirmed(this.id));
  /** A period needs both start and end. */
  protected readonly isComplete = computed(() => {
    // Compares with undefined because midnight is 0 and a valid choice: from 0 to 6 is complete,
    // from 8 without an end is not.
    const { on, allDay, from, to } = this.draft();
    return !on || allDay || (from !== undefined && to !== undefined);
  });

  async ngOnInit() {
    const { state, runWithProgress } = this.connection;
    // The task itself does nothing; this step only finds out whether the connection lets the page
    // go on. The result wraps the task's answer, so it is truthy even though the task resolves to
    // undefined.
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
    // Merged rather than replaced, so a field that the cloud omits keeps its earlier value.
    this.savedConfig.update((saved) => ({ ...saved, ...config }));
    this.hasDays.set(!!config.weekDays);
    return true;
  }

  protected readonly save = exclusiveAction(async () => {
    // An unconfirmed change can be sent again without editing anything. With neither changes nor
    // doubt, the page just closes.
    const hasChanges = Object.keys(this.draft.changes()).length || this.isUnconfirmed();
    // The queue belongs to the store, not to this page, so a save from a page opened later waits
    // for one that is still running.
    const isSaved = !hasChanges || (await this.store.runInSequence(this.id, this.saveDraft));
    if (isSaved) await this.close();
  });

  /** Tells the user the result; resolves to whether it was saved. */
  private readonly saveDraft = async (): Promise<boolean> => {
    // Another phone may have changed other fields.
    if (!(await this.load())) return false;
    // Has to be read after load(), or the save would write back outdated values for untouched
    // fields.
    const config = toPassageConfig(this.draft());
    const isSaved = this.byGateway()
      ? await this.store.save(this.id, config, appliedBy.gateway)
      : await this.saveViaBluetooth(config);
    // The unknown outcome is tested first, because a plain falsy check would report it as a
    // failure.
    if (isSaved === undefined) this.say.alert('common.error', 'PassageModePage.unsure');
    else if (this.isAccessLost) this.say.alert('common.error', accessLostText);
    else this.say.longToast(isSaved ? 'PassageModePage.saved' : 'LockFrame.failed');
    // An unknown outcome counts as not saved, which keeps the page open for another try.
    return !!isSaved;
  };

  /**
   * Writes to the lock first and to the cloud second, and takes an opening back if the cloud did
   * not confirm it. Before and after each step the store is told which settings the lock has and
   * which ones the cloud may still hold.
   */
  private async saveViaBluetooth(config: Required<PassageConfig>): Promise<boolean | undefined> {
    const { id, store } = this;
    // Kept for the whole method: these are the settings to return to if the cloud cannot be
    // updated.
    const savedConfig = this.savedConfig();
    // Stored first: the cloud must learn why the door stays open, even after a restart.
    if (isPassageModeOn(config)) store.keepPending(id, config, [savedConfig]);
    // If this is undefined, an entry stored above stays, since the lock may be open. When
    // switching off, no new entry is made in that case.
    const isLockUpdated = await this.writeToLock(config);
    // For switching off this is the first entry. After a refusal the roles are swapped: the lock
    // still has the saved settings, and the cloud might have got the refused ones from the entry
    // above.
    if (isLockUpdated) store.keepPending(id, config, [savedConfig]);
    else if (isLockUpdated === false && isPassageModeOn(config))
      store.keepPending(id, savedConfig, [config]);
    // The cloud is not asked unless the lock has accepted. A confirmed save also removes the
    // pending entry.
    const isCloudUpdated = isLockUpdated && (await store.save(id, config, appliedBy.phone));
    if (isLockUpdated && !isCloudUpdated) {
      // Only an opening is reverted; a lock that was switched off stays off. An unknown result of
      // the revert counts as not reverted, so the user is warned.
      const isReverted = isPassageModeOn(config) && (await this.writeToLock(savedConfig));
      if (isPassageModeOn(config) && !isReverted)
        this.say.alert('common.error', 'PassageModePage.staysOpen');
      // The cloud may have stored the new settings although its response was lost, so they are
      // listed as a value to replace.
      if (isReverted) store.keepPending(id, savedConfig, [config]);
    }
    // Not awaited: the result shown to the user does not depend on it.
    void store.sendPending();
    // Passes on false and undefined from the lock. Once the lock has accepted, an unconfirmed
    // cloud save gives false.
    return isLockUpdated && !!isCloudUpdated;
  }

  /** Resolves to whether the lock accepted it; undefined if unknown. */
  private async writeToLock(
    config: Required<PassageConfig>,
    isRetry = false,
  ): Promise<boolean | undefined> {
    const { startDate, endDate, weekDays } = config;
    // Cleared on each attempt, so a retry or a revert does not inherit the result of an earlier
    // write.
    this.isAccessLost = false;
    try {
      // Start, end and days matter only for switching on; switching off clears passage mode as a
      // whole.
      await this.connection.run((...access) =>
        isPassageModeOn(config)
          ? this.ble.tongTongSetPassageMode(startDate, endDate, weekDays, ...access)
          : this.ble.tongTongClearPassageMode(...access),
      );
      return true;
    } catch (error) {
      // Recorded before the returns below, so it is set for refusals as well.
      this.isAccessLost = isAccessLost(error);
      if (isLockRefusal(error)) return false;
      // The lock may have accepted it before the connection was lost: sending it again shows that.
      return isRetry || isTimeout(error) ? undefined : this.writeToLock(config, true);
    }
  }
}
