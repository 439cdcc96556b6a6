import { Component, computed, inject, input, OnInit, signal } from '@angular/core';
import { IonItem } from '@ionic/angular/ion-item';
import { IonList } from '@ionic/angular/ion-list';
import { IonListHeader } from '@ionic/angular/ion-list-header';
import { IonToggle } from '@ionic/angular/ion-toggle';
import { TranslatePipe } from '@ngx-translate/core';
import { modalCloser } from '../../core/dialogs/modal-opener';
import { Say } from '../../core/dialogs/say.service';
import { BLEService } from '../../core/locks/ble.service';
import { TT_API_INTENTS } from '../../core/locks/lock-intents';
import { LockRecord } from '../../core/model/lock';
import { DataService } from '../../core/rest/data.service';
import { LocalService } from '../../core/storage/local.service';
import { succeeds } from '../../core/requests';
import { DayChips } from '../../ui/day-chips';
import { Select } from '../../ui/select';
import { LockFrame } from '../frame/lock-frame';
import { Access, lockContact } from '../frame/lock-contact';
import { configOf, isOn, Passage, PassageConfig, passageOf } from './passage-mode';
import { heard } from '../frame/silence';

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
      next="common.save"
      [title]="'LockFrame.title' | translate"
      [moment]="visit.moment()"
      [ready]="isComplete()"
      [saving]="saving()"
      (goOn)="save()"
    >
      @let now = passage();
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
  readonly lock = input.required<LockRecord>();
  /** The cloud tells the lock through the home's gateway, and not the phone over Bluetooth. */
  readonly byGateway = input(false);
  private readonly ble = inject(BLEService);
  private readonly close = modalCloser();
  private readonly ds = inject(DataService);
  private readonly local = inject(LocalService);
  private readonly say = inject(Say);
  protected readonly visit = lockContact('ETTGLA', { needsBluetooth: false });
  protected readonly hours = hours;
  protected readonly passage = signal<Passage>(passageOf({}));
  protected readonly hasDays = signal(false);
  protected readonly saving = signal(false);
  /** Half of a time span is none. */
  protected readonly isComplete = computed(() => {
    const { on, allDay, from, to } = this.passage();
    return !on || allDay || (from !== undefined && to !== undefined);
  });
  private access: Access | undefined;
  /** What the cloud has. */
  private known = configOf(passageOf({}));

  async ngOnInit() {
    const read = await this.visit.reach(this.lock(), async () => undefined);
    if (!read) return;
    this.access = read.access;
    const { _id: UDid } = this.lock();
    const { GETPASSAGEMODE: intent } = TT_API_INTENTS;
    this.ds.postTongTongApi(
      { intent, home_id: this.home(), UDid },
      (answer) => {
        const config = Object(answer) as PassageConfig;
        this.known = { ...this.known, ...config };
        this.hasDays.set(!!config.weekDays);
        this.passage.set(passageOf(config));
        this.visit.moment.set({ at: 'form' });
      },
      () => {
        const failure = {
          head: this.say.text('common.error'),
          message: this.say.text('LockFrame.timedOut'),
          code: 'ETTLPM101',
        };
        this.visit.moment.set({ at: 'failed', failure, way: 'LockFrame.goBack' });
      },
    );
  }

  protected change = (part: Partial<Passage>) =>
    this.passage.update((passage) => ({ ...passage, ...part }));

  protected async save() {
    if (this.saving()) return;
    this.saving.set(true);
    const config = configOf(this.passage());
    const isTold = await this.tellLock(config);
    const saved = isTold && (await this.tellCloud(config));
    // Nobody would know why the door stays open.
    if (isTold && !saved && isOn(config) && !(await this.tellLock(this.known)))
      this.say.alert('common.error', 'PassageModePage.staysOpen');
    this.saving.set(false);
    this.say.longToast(saved ? 'PassageModePage.saved' : 'LockFrame.failed');
    if (saved) await this.close();
  }

  /** Answers whether the lock has taken it, or is told by its gateway. */
  private async tellLock(config: Required<PassageConfig>): Promise<boolean> {
    if (this.byGateway()) return true;
    const { startDate, endDate, weekDays } = config;
    const told = isOn(config)
      ? this.ble.tongTongSetPassageMode(startDate, endDate, weekDays, ...this.access!)
      : this.ble.tongTongClearPassageMode(...this.access!);
    return heard(told).then(
      () => true,
      () => false,
    );
  }

  private tellCloud = (config: PassageConfig) =>
    succeeds((ok, err) =>
      this.ds.postTongTongApi(
        {
          intent: TT_API_INTENTS.CONFIGPASSAGEMODE,
          home_id: this.home(),
          UDid: this.lock()._id,
          type: this.byGateway() ? 2 : 1,
          ...config,
        },
        ok,
        err,
      ),
    );

  private home = () => this.local.getCurrentHome() ?? '';
}
