import { Component, computed, inject } from '@angular/core';
import { IonButton } from '@ionic/angular/ion-button';
import { IonContent } from '@ionic/angular/ion-content';
import { IonList } from '@ionic/angular/ion-list';
import { IonListHeader } from '@ionic/angular/ion-list-header';
import { TranslatePipe } from '@ngx-translate/core';
import { confirmThen } from '../core/dialogs/confirm-then';
import { whitePercent } from '../core/help/colours';
import { tolvanesTimeToString } from '../core/help/time';
import { ToggleValuePipe } from '../core/language/toggle-value.pipe';
import { ifGone } from '../core/model/http-error';
import { ScheduleRecord } from '../core/model/schedule';
import { leaving } from '../core/pages/leaving';
import { NavService } from '../core/pages/nav.service';
import { visitOf } from '../core/pages/visit';
import { DataService } from '../core/rest/data.service';
import { ActionButton } from '../ui/action-button';
import { LightDot } from '../ui/light-dot';
import { PageHeader } from '../ui/page-header';
import { Row } from '../ui/row';
import { AirConditioner } from './air-conditioner';
import { Scheduled, ScheduledKind } from './schedule-plan';
import { curtainWays, daysText, stepOf, turnsOn } from './schedule-words';
import { SchedulesModals } from './schedules.modals';

declare module '../core/pages/page-records' {
  interface PageRecords {
    ScheduleDetailsPage: {
      /** The list's own records. */
      schedules: ScheduleRecord[];
      ind: number;
      switch: Scheduled;
      type: ScheduledKind;
      dimming_steps: number | null;
      timer_create: AirConditioner | null;
    };
  }
}

/** One schedule: what it does and when. */
@Component({
  selector: 'page-schedule-details',
  imports: [
    ActionButton,
    IonButton,
    IonContent,
    IonList,
    IonListHeader,
    LightDot,
    PageHeader,
    Row,
    ToggleValuePipe,
    TranslatePipe,
  ],
  template: `
    <ui-page-header [title]="'ScheduleDetailsPage.title' | translate">
      <ion-button class="text" (click)="goToEditSchedule()">{{
        'common.edit' | translate
      }}</ion-button>
    </ui-page-header>
    <ion-content class="narrow">
      @if (schedule(); as schedule) {
        @let type = visit()!.type;
        @let args = schedule.args;
        <ion-list>
          <ion-list-header>{{ 'ScheduleDetailsPage.detailsTitle' | translate }}</ion-list-header>
          @if (type === 'ir' || args?.act_type === 'switch') {
            <ui-row
              [label]="'ScheduleDetailsPage.action' | translate"
              [value]="on(schedule) | toggleValue"
            />
          }
          @if (type === 'ir' && schedule.ir_state && args?.temp_set) {
            <ui-row
              [label]="'ScheduleDetailsPage.temperature' | translate"
              [value]="args!.temp_set"
            />
          }
          @switch (args?.act_type) {
            @case ('curtain') {
              <ui-row
                [label]="'ScheduleDetailsPage.curtainAction' | translate"
                [value]="ways[args!.curtain_action ?? ''] ?? ''"
              />
            }
            @case ('color') {
              <ui-row [label]="'ScheduleDetailsPage.colorAction' | translate">
                <ui-light-dot slot="end" [colour]="args!.color_value" />
              </ui-row>
            }
            @case ('brightness') {
              <ui-row
                [label]="'ScheduleDetailsPage.brightnessAction' | translate"
                [value]="white()"
              >
                <ui-light-dot slot="end" [white]="white() ?? 0" />
              </ui-row>
            }
          }
          @if (schedule.actionType === 'switchAction' && step(); as step) {
            <ui-row [label]="'ScheduleDetailsPage.dimmer' | translate" [value]="step" />
          }
          <ui-row [label]="'ScheduleDetailsPage.time' | translate" [value]="time()" />
          <ui-row
            [label]="'ScheduleDetailsPage.repeats' | translate"
            [value]="days(schedule.days) || ('ScheduleDetailsPage.none' | translate)"
          />
        </ion-list>
        @if (type !== 'ir') {
          <ui-action-button
            kind="other"
            [label]="'ScheduleDetailsPage.scheduleHistory' | translate"
            (click)="goToHistory()"
          />
        }
        <ui-action-button
          kind="danger"
          [label]="'ScheduleDetailsPage.delete' | translate"
          (click)="deleteSchedule()"
        />
      }
    </ion-content>
  `,
})
export class ScheduleDetailsPage {
  protected readonly ways = curtainWays;
  protected readonly days = daysText;
  protected readonly visit = visitOf('ScheduleDetailsPage');
  /** The record is changed in place. */
  protected readonly schedule = computed(
    () => {
      const visit = this.visit();
      return visit?.schedules[visit.ind];
    },
    { equal: () => false },
  );
  protected readonly on = (schedule: ScheduleRecord) => turnsOn(schedule, this.visit()!.type);
  protected readonly white = computed(() => whitePercent(this.schedule()?.args?.brightness_value));
  protected readonly step = computed(() => {
    const schedule = this.schedule();
    return schedule && stepOf(schedule, this.visit()!.dimming_steps);
  });
  protected readonly time = computed(() => {
    const { hour = 0, mins = 0 } = this.schedule() ?? {};
    return tolvanesTimeToString(100 * Number(hour) + Number(mins));
  });

  private readonly ds = inject(DataService);
  private readonly modals = inject(SchedulesModals);
  private readonly navCtrl = inject(NavService);
  private readonly confirm = confirmThen();
  private readonly leave = leaving('ScheduleDetailsPage');

  protected goToEditSchedule() {
    const schedule = this.schedule();
    if (!schedule) return;
    const { type, ...visit } = this.visit()!;
    void this.navCtrl.push(type === 'ir' ? 'EditSchedulePage_X' : 'EditSchedulePage', {
      ...visit,
      scheduleId: schedule._id,
    });
  }

  protected goToHistory = () =>
    void this.modals.openHistory({ id: this.schedule()!._id, is_routine: false });

  protected deleteSchedule() {
    const { schedules, type } = this.visit()!;
    const schedule = this.schedule()!;
    const gone = () => {
      const place = schedules.indexOf(schedule);
      if (place >= 0) schedules.splice(place, 1);
      void this.leave();
    };
    void this.confirm(
      {
        head: 'common.areYouSure',
        text: type === 'ir' ? 'ScheduleDetailsPage.deleteTimer' : 'ScheduleDetailsPage.deleteText',
        ok: 'common.delete',
      },
      (ok, err) => this.ds.postDeleteSchedule({ scheduleId: schedule._id }, ok, err),
      gone,
      ifGone(gone),
    );
  }
}
