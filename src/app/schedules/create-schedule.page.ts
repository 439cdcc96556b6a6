import { Component, inject, linkedSignal } from '@angular/core';
import { IonContent } from '@ionic/angular/ion-content';
import { TranslatePipe } from '@ngx-translate/core';
import { creation } from '../core/homes/creation';
import { Say } from '../core/dialogs/say.service';
import { clockTime } from '../core/utils/time';
import { ScheduleRecord } from '../core/model/schedule';
import { pageCloser } from '../core/pages/leaving';
import { pageParams } from '../core/pages/page-params';
import { DataService } from '../core/rest/data.service';
import { LocalService } from '../core/storage/local.service';
import { PageHeader } from '../ui/page-header';
import { ScheduleForm } from './schedule-form';
import { ActType, listed, newPlan, newSchedule, workdays } from './schedule-plan';
import { ScheduledVisit, scheduledAppliance } from './scheduled-appliance';

declare module '../core/pages/page-params-types' {
  interface PageParams {
    CreateSchedulePage: Exclude<ScheduledVisit, { type: 'ir' }>;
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
      @let appliance = of.appliance();
      @if (of.schedules()) {
        <schedules-form
          [label]="'CreateSchedulePage.newSchedule' | translate"
          [action]="'CreateSchedulePage.create' | translate"
          [busy]="saving.busy()"
          [daysAnew]="workdays"
          [types]="types(appliance.switch_type)"
          [steps]="appliance.dimming_steps ?? 5"
          [(plan)]="plan"
          (saved)="createSchedule()"
        />
      }
    </ion-content>
  `,
})
export class CreateSchedulePage {
  private readonly visit = pageParams('CreateSchedulePage');
  protected readonly of = scheduledAppliance('CreateSchedulePage', this.visit);
  protected readonly plan = linkedSignal(() =>
    newPlan({ act_type: this.of.kind() === 'curtain' ? 'curtain' : 'switch' }),
  );
  protected readonly saving = creation<ScheduleRecord>(
    () => this.of.schedules()?.value(),
    (cloud, ok, err) => cloud.getSchedules(this.of.kind(), this.of.id(), ok, err),
  );
  protected readonly workdays = workdays;
  protected readonly types = (switchType = '') => typesOf[switchType] ?? [];

  private readonly ds = inject(DataService);
  private readonly local = inject(LocalService);
  private readonly leave = pageCloser('CreateSchedulePage');
  private readonly say = inject(Say);

  protected createSchedule() {
    const appliance = this.of.appliance();
    const schedules = this.of.schedules()!;
    const plan = this.plan();
    const { hour, mins } = clockTime(plan.time);
    const isTaken = schedules
      .value()
      ?.some((other) => Number(other.hour) === hour && Number(other.mins) === mins);
    if (isTaken) return this.say.toast('CreateSchedulePage.alreadyPresent', { time: plan.time });
    const made = listed(plan, appliance.dimming_steps ?? 5, false);
    this.saving.send(
      made,
      (ok, err) =>
        this.ds.postCreateSchedule(
          newSchedule(plan, appliance, this.local.getCurrentHome()),
          ({ scheduleId }) => ok(scheduleId),
          err,
        ),
      async (_id) => {
        if (!schedules.find(_id)) schedules.add({ _id, isActive: true, ...made });
        await this.leave();
        this.say.toast('CreateSchedulePage.scheduleAdded');
      },
    );
  }
}
