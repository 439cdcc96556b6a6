import { Component, computed, inject, linkedSignal } from '@angular/core';
import { IonButton } from '@ionic/angular/ion-button';
import { IonContent } from '@ionic/angular/ion-content';
import { TranslatePipe } from '@ngx-translate/core';
import { Say } from '../core/dialogs/say.service';
import { ScheduleRecord } from '../core/model/schedule';
import { oneRequest } from '../core/pages/attempts';
import { leaving } from '../core/pages/leaving';
import { visitOf } from '../core/pages/visit';
import { DataService } from '../core/rest/data.service';
import { PageHeader } from '../ui/page-header';
import { AirConditioner, temperaturesOf } from './air-conditioner';
import { ScheduleForm } from './schedule-form';
import { ActType, changedSchedule, listed, newPlan, planOf, Scheduled } from './schedule-plan';

declare module '../core/pages/page-records' {
  interface PageRecords {
    EditSchedulePage: {
      /** The list's own records: the change is written into them. */
      schedules: ScheduleRecord[];
      ind: number;
      switch: Scheduled;
      scheduleId: string;
      dimming_steps: number | null;
      /** Only of an air conditioner. */
      timer_create: AirConditioner | null;
    };
  }
}

/** Changes a schedule: its time, its days and its values. */
@Component({
  selector: 'page-edit-schedule',
  imports: [IonButton, IonContent, PageHeader, ScheduleForm, TranslatePipe],
  template: `
    <ui-page-header [title]="'EditSchedulePage.title' | translate" [back]="false">
      <ion-button class="text" (click)="goBack()">{{ 'common.close' | translate }}</ion-button>
    </ui-page-header>
    <ion-content class="narrow">
      @if (schedule()) {
        <schedules-form
          [label]="'EditSchedulePage.title' | translate"
          [action]="'EditSchedulePage.save' | translate"
          [busy]="saving.busy()"
          [types]="types()"
          [steps]="steps()"
          [temperatures]="temperatures()"
          [(plan)]="plan"
          (saved)="saveSchedule()"
        />
      }
    </ion-content>
  `,
})
export class EditSchedulePage {
  protected readonly visit = visitOf('EditSchedulePage');
  protected readonly schedule = computed(() => {
    const visit = this.visit();
    return visit?.schedules[visit.ind];
  });
  protected readonly steps = computed(() => this.visit()?.dimming_steps ?? 5);
  protected readonly temperatures = computed(() => {
    const unit = this.visit()?.timer_create;
    return unit ? temperaturesOf(unit) : undefined;
  });
  /** Only a colour light's schedule can come to do something else. */
  protected readonly types = computed((): ActType[] =>
    this.visit()?.switch.switch_type === 'color' ? ['switch', 'color', 'brightness'] : [],
  );
  protected readonly plan = linkedSignal(() => {
    const schedule = this.schedule();
    return schedule ? planOf(schedule, this.steps()) : newPlan();
  });
  protected readonly saving = oneRequest();

  private readonly ds = inject(DataService);
  private readonly leave = leaving('EditSchedulePage');
  private readonly say = inject(Say);

  protected goBack = () => void this.leave();

  protected saveSchedule() {
    const { switch: appliance, timer_create } = this.visit()!;
    const schedule = this.schedule()!;
    const plan = this.plan();
    const dimming_steps = this.steps();
    this.saving.send(
      (ok, err) =>
        this.ds.postEditSchedule(
          changedSchedule(plan, schedule, { ...appliance, dimming_steps }, timer_create),
          ok,
          err,
        ),
      async () => {
        const { args, ...changes } = listed(plan, dimming_steps, !!timer_create);
        Object.assign(schedule, changes, { args: { ...schedule.args, ...args } });
        await this.leave();
        this.say.toast('EditSchedulePage.editSuccess');
      },
    );
  }
}
