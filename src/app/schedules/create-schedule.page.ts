/*
 * Lets the user fill in a schedule draft for a switch or curtain, then saves it and closes the
 * page. On saving, the newest schedules are loaded first and searched for the same time; only then
 * is the schedule posted, and the accepted record is added to the local list under the id from the
 * cloud.
 */
import { Component, inject, linkedSignal } from '@angular/core';
import { IonContent } from '@ionic/angular/ion-content';
import { TranslatePipe } from '@ngx-translate/core';
import { createOnce } from '../core/records/create-once';
import { newestLoader } from '../core/records/save-record';
import { Say } from '../core/dialogs/say.service';
import { parseHHmm } from '../core/utils/time';
import { ScheduleRecord } from '../core/model/schedule';
import { pageCloser } from '../core/pages/page-closer';
import { pageParams } from '../core/pages/page-params';
import { DataService } from '../core/rest/data.service';
import { LocalService } from '../core/storage/local.service';
import { PageHeader } from '../ui/page-header';
import { ScheduleForm } from './schedule-form';
import { createScheduleBody, toScheduleRecord } from './schedule-bodies';
import { ActType, newScheduleDraft, workdays } from './schedule-draft';
import { SchedulePageParams, scheduleTarget } from './schedule-target';

declare module '../core/pages/page-params-types' {
  interface PageParams {
    /**
     * Targets of type 'ir' are excluded by type; CreateTimerPage creates their schedules.
     */
    CreateSchedulePage: Exclude<SchedulePageParams, { type: 'ir' }>;
  }
}

/**
 * Keyed by switch_type. Types without an entry, and appliances without a type, get an empty list
 * from actionTypes().
 */
const actionTypesOfSwitch: Partial<Record<string, ActType[]>> = {
  regulator: ['switch', 'regulate'],
  color: ['switch', 'color', 'brightness'],
};

/** Creates a schedule for a switch or curtain. */
@Component({
  selector: 'page-create-schedule',
  imports: [IonContent, PageHeader, ScheduleForm, TranslatePipe],
  template: `
    <ui-page-header [title]="'CreateSchedulePage.title' | translate" />
    <ion-content class="narrow">
      @let appliance = target.appliance();
      @if (target.schedules()) {
        <schedules-form
          [label]="'CreateSchedulePage.newSchedule' | translate"
          [buttonLabel]="'CreateSchedulePage.create' | translate"
          [busy]="saving.busy()"
          [defaultDays]="workdays"
          [actionTypes]="actionTypes(appliance.switch_type)"
          [dimmerSteps]="appliance.dimming_steps ?? 5"
          [(draft)]="draft"
          (saved)="createSchedule()"
        />
      }
    </ion-content>
  `,
})
export class CreateSchedulePage {
  private readonly params = pageParams('CreateSchedulePage');
  protected readonly target = scheduleTarget('CreateSchedulePage', this.params);
  /**
   * The form can edit the draft, but a change of the target's kind replaces it with a fresh one
   * and drops the edits.
   */
  protected readonly draft = linkedSignal(() =>
    newScheduleDraft({ act_type: this.target.kind() === 'curtain' ? 'curtain' : 'switch' }),
  );
  /**
   * Supplies the known schedules and a way to fetch them again. Both are functions, so they use
   * the target as it is when they are called.
   */
  protected readonly saving = createOnce<ScheduleRecord>(
    () => this.target.schedules()?.value(),
    (cloud, ok, err) => cloud.getSchedules(this.target.kind(), this.target.id(), ok, err),
  );
  protected readonly workdays = workdays;
  protected readonly actionTypes = (switchType = '') => actionTypesOfSwitch[switchType] ?? [];

  private readonly ds = inject(DataService);
  private readonly local = inject(LocalService);
  private readonly leave = pageCloser('CreateSchedulePage');
  private readonly loadNewest = newestLoader();
  private readonly say = inject(Say);

  protected createSchedule() {
    const appliance = this.target.appliance();
    // The template draws the form only if schedules() has a value, so the assertion holds when the
    // form reports saved.
    const schedules = this.target.schedules()!;
    const draft = this.draft();
    const { hour, mins } = parseHHmm(draft.time);
    // A function, because it must look at the list after it was reloaded. Hour and minute go
    // through Number() so that '7' equals 7. Days are not compared: a schedule for 07:30 on Monday
    // also blocks 07:30 on Sunday.
    const isTaken = () =>
      schedules
        .value()
        ?.some((other) => Number(other.hour) === hour && Number(other.mins) === mins);
    const record = toScheduleRecord(draft, appliance.dimming_steps ?? 5, false);
    this.saving.send(
      { ...record, target: this.target.id() },
      // Another phone may have created one for the same minute.
      async (ok, err) => {
        // Without the newest list the check for the same minute proves nothing, so the attempt
        // ends before anything is posted.
        if (!(await this.loadNewest(schedules))) return err();
        if (isTaken()) {
          this.say.toast('CreateSchedulePage.alreadyPresent', { time: draft.time });
          return err();
        }
        this.ds.postCreateSchedule(
          createScheduleBody(draft, appliance, this.local.getCurrentHome()),
          ({ scheduleId }) => ok(scheduleId),
          err,
        );
      },
      async (_id) => {
        // A reload may already have brought the new record, and adding it again would show it
        // twice.
        if (!schedules.find(_id)) schedules.add({ _id, isActive: true, ...record });
        await this.leave();
        this.say.toast('CreateSchedulePage.scheduleAdded');
      },
    );
  }
}
