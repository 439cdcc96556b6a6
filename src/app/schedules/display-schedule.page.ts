import { Component, computed, inject } from '@angular/core';
import { IonContent } from '@ionic/angular/ion-content';
import { IonItem } from '@ionic/angular/ion-item';
import { IonList } from '@ionic/angular/ion-list';
import { IonToggle } from '@ionic/angular/ion-toggle';
import { TranslatePipe } from '@ngx-translate/core';
import { Say } from '../core/dialogs/say.service';
import { whitePercent } from '../core/help/colours';
import { ownId } from '../core/help/own-id';
import { tolvanesTimeToString } from '../core/help/time';
import { ifGone } from '../core/model/http-error';
import { ScheduleRecord } from '../core/model/schedule';
import { oneRequest } from '../core/pages/attempts';
import { NavService } from '../core/pages/nav.service';
import { onEntry } from '../core/pages/on-entry';
import { reading } from '../core/pages/reading';
import { visitOf } from '../core/pages/visit';
import { DataService } from '../core/rest/data.service';
import { AddButton } from '../ui/add-button';
import { EmptyState } from '../ui/empty-state';
import { LightDot } from '../ui/light-dot';
import { PageHeader } from '../ui/page-header';
import { ReadingRow } from '../ui/reading-row';
import { Sentence } from '../ui/sentence';
import { AirConditioner } from './air-conditioner';
import { Scheduled } from './schedule-plan';
import { wordsOf } from './schedule-words';
import { SchedulesModals } from './schedules.modals';

declare module '../core/pages/page-records' {
  interface PageRecords {
    DisplaySchedulePage:
      | { switch: Scheduled; type?: 'switch' | 'curtain' }
      | { remote: { _id: string }; type: 'ir'; timer_create: AirConditioner };
  }
}

/** All schedules of one appliance. */
@Component({
  selector: 'page-display-schedule',
  imports: [
    AddButton,
    EmptyState,
    IonContent,
    IonItem,
    IonList,
    IonToggle,
    LightDot,
    PageHeader,
    ReadingRow,
    Sentence,
    TranslatePipe,
  ],
  template: `
    <ui-page-header [title]="'DisplaySchedulePage.title' | translate" />
    <ion-content>
      @if (schedules.state() === 'read' && !rows().length) {
        <ui-empty-state [head]="'DisplaySchedulePage.noSchedule' | translate">
          {{ 'DisplaySchedulePage.createSchedule' | translate }}
        </ui-empty-state>
      } @else {
        <ion-list>
          @for (row of rows(); track row.schedule._id) {
            @let schedule = row.schedule;
            <ion-item [class.paused]="!schedule.isActive">
              <button type="button" (click)="goToScheduleDetails($index)">
                <bdi class="time"
                  ><b>{{ row.time }}</b> {{ row.half }}</bdi
                >
                <span class="words">
                  <ui-sentence [phrases]="row.words" [paused]="!schedule.isActive" />
                  @if (row.light; as light) {
                    <ui-light-dot [colour]="light.colour" [white]="light.white ?? 0" />
                  }
                </span>
              </button>
              <ion-toggle
                slot="end"
                [attr.aria-label]="row.time + ' ' + row.half"
                [checked]="schedule.isActive"
                (ionChange)="triggerActive($event, schedule)"
              />
            </ion-item>
          }
          <ui-reading-row [of]="schedules" />
        </ion-list>
      }
      <ui-add-button
        slot="fixed"
        [label]="'CreateSchedulePage.title' | translate"
        (click)="goToCreateSchedule()"
      />
    </ion-content>
  `,
  styles: `
    ion-item {
      --inner-padding-top: 0;
      --inner-padding-bottom: 0;
    }
    button {
      flex: 1;
      min-width: 0;
      padding: 14px 0;
      background: none;
      font: var(--type-body);
      color: var(--text-quiet);
      text-align: start;
    }
    .time {
      display: block;
    }
    b {
      font: var(--type-number);
      color: var(--text);
    }
    .words {
      display: flex;
      align-items: center;
      font-size: 15px;
    }
    .paused {
      button,
      b {
        color: var(--text-disabled);
      }
    }
  `,
})
export class DisplaySchedulePage {
  protected readonly visit = visitOf('DisplaySchedulePage');
  private readonly ds = inject(DataService);
  private readonly modals = inject(SchedulesModals);
  private readonly navCtrl = inject(NavService);
  private readonly say = inject(Say);
  private readonly turning = oneRequest();

  private readonly type = () => this.visit()?.type ?? 'switch';
  private readonly appliance = (): Scheduled => {
    const visit = this.visit();
    if (!visit) return {};
    return visit.type === 'ir' ? visit.remote : visit.switch;
  };

  protected readonly schedules = reading<ScheduleRecord[]>((ok, err) => {
    const { _id = '', UDid = '' } = this.appliance();
    this.ds.getSchedules(this.type(), this.type() === 'curtain' ? UDid : ownId(_id), ok, err);
  });
  protected readonly rows = computed(() =>
    (this.schedules.value() ?? []).map((schedule) => {
      const { act_type, color_value, brightness_value } = schedule.args ?? {};
      const [time, half] = tolvanesTimeToString(
        100 * Number(schedule.hour) + Number(schedule.mins),
      ).split(' ');
      const light = {
        color: { colour: color_value, white: 0 },
        brightness: { colour: null, white: whitePercent(brightness_value) },
      }[String(act_type)];
      const words = wordsOf(schedule, this.type(), this.appliance(), this.say.text);
      return { schedule, time, half, words, light };
    }),
  );

  constructor() {
    // On every entry: the pages opened from here change the list, and the cloud has the last word.
    onEntry(() => {
      if (!this.visit()) return;
      this.schedules.value.update((list) => list);
      this.schedules.load();
    });
  }

  /** Pauses the schedule or lets it go on; the toggle has moved already. */
  protected triggerActive({ target }: Event, { _id, isActive: wasActive }: ScheduleRecord): void {
    const putBack = () => {
      (target as HTMLIonToggleElement).checked = wasActive;
    };
    if (this.turning.busy()) return putBack();
    const isActive = !wasActive;
    this.turning.send(
      (ok, err) => this.ds.postTriggerActiveSchedule({ scheduleId: _id, isActive }, ok, err),
      () => {
        // The list may have been read again meanwhile.
        const schedule = this.list().find((one) => one._id === _id);
        if (schedule) schedule.isActive = isActive;
        this.schedules.changed();
      },
      (failure) => {
        putBack();
        ifGone(() => this.schedules.load())(failure);
      },
    );
  }

  protected goToScheduleDetails(ind: number) {
    const visit = this.visit()!;
    const isTimer = visit.type === 'ir';
    void this.navCtrl.push(isTimer ? 'ScheduleDetailsPage_X' : 'ScheduleDetailsPage', {
      schedules: this.list(),
      ind,
      switch: this.appliance(),
      type: this.type(),
      dimming_steps: this.appliance().dimming_steps ?? null,
      timer_create: isTimer ? visit.timer_create : null,
    });
  }

  protected async goToCreateSchedule() {
    const visit = this.visit();
    if (!visit) return;
    if (visit.type === 'ir') {
      await this.modals.createTimer({ unit: visit.timer_create, timer_data: this.list() });
      this.schedules.load();
      return;
    }
    const { switch: appliance, type = 'switch' } = visit;
    void this.navCtrl.push('CreateSchedulePage', {
      switch: appliance,
      current_schedules: this.list(),
      type,
    });
  }

  private readonly list = () => this.schedules.value() ?? [];
}
