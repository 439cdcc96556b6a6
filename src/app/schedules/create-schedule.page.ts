import { Component, inject, linkedSignal } from '@angular/core';
import { IonContent } from '@ionic/angular/ion-content';
import { TranslatePipe } from '@ngx-translate/core';
import { Say } from '../core/dialogs/say.service';
import { clockTime } from '../core/help/time';
import { ScheduleRecord } from '../core/model/schedule';
import { oneRequest } from '../core/pages/attempts';
import { leaving } from '../core/pages/leaving';
import { visitOf } from '../core/pages/visit';
import { DataService } from '../core/rest/data.service';
import { LocalService } from '../core/storage/local.service';
import { PageHeader } from '../ui/page-header';
import { ScheduleForm } from './schedule-form';
import { ActType, listed, newPlan, newSchedule, Scheduled, workdays } from './schedule-plan';

declare module '../core/pages/page-records' {
  interface PageRecords {
    CreateSchedulePage: {
      switch: Scheduled;
      type: 'switch' | 'curtain';
      /** The opener's own list, to which the new schedule comes. */
      current_schedules: ScheduleRecord[];
    };
  }
}

const typesOf: Partial<Record<string, ActType[]>> = {
  regulator: ['switch', 'regulate'],
  color: ['switch', 'color', 'brightness'],
};

/** Makes a schedule of a switch or curtain. */
@Component({
  selector: 'page-create-schedule',
  imports: [IonContent, PageHeader, ScheduleForm, TranslatePipe],
  template: `
    <ui-page-header [title]="'CreateSchedulePage.title' | translate" />
    <ion-content class="narrow">
      @if (visit(); as visit) {
        <schedules-form
          [label]="'CreateSchedulePage.newSchedule' | translate"
          [action]="'CreateSchedulePage.create' | translate"
          [busy]="saving.busy()"
          [daysAnew]="workdays"
          [types]="types(visit.switch.switch_type)"
          [steps]="visit.switch.dimming_steps ?? 5"
          [(plan)]="plan"
          (saved)="createSchedule()"
        />
      }
    </ion-content>
  `,
})
export class CreateSchedulePage {
  protected readonly visit = visitOf('CreateSchedulePage');
  protected readonly plan = linkedSignal(() =>
    newPlan({ act_type: this.visit()?.type === 'curtain' ? 'curtain' : 'switch' }),
  );
  protected readonly saving = oneRequest();
  protected readonly workdays = workdays;
  protected readonly types = (switchType = '') => typesOf[switchType] ?? [];

  private readonly ds = inject(DataService);
  private readonly local = inject(LocalService);
  private readonly leave = leaving('CreateSchedulePage');
  private readonly say = inject(Say);

  protected createSchedule() {
    const { switch: appliance, current_schedules } = this.visit()!;
    const plan = this.plan();
    const { hour, mins } = clockTime(plan.time);
    const isTaken = current_schedules.some(
      (other) => Number(other.hour) === hour && Number(other.mins) === mins,
    );
    if (isTaken) return this.say.toast('CreateSchedulePage.alreadyPresent', { time: plan.time });
    this.saving.send<{ scheduleId: string }>(
      (ok, err) =>
        this.ds.postCreateSchedule(
          newSchedule(plan, appliance, this.local.getCurrentHome()),
          ok,
          err,
        ),
      async ({ scheduleId }) => {
        current_schedules.push({
          _id: scheduleId,
          isActive: true,
          ...listed(plan, appliance.dimming_steps ?? 5, false),
        });
        await this.leave();
        this.say.toast('CreateSchedulePage.scheduleAdded');
      },
    );
  }
}
