import { Component, input, model } from '@angular/core';
import { IonItem } from '@ionic/angular/ion-item';
import { IonToggle } from '@ionic/angular/ion-toggle';
import { TranslatePipe } from '@ngx-translate/core';
import { TimeAndDays } from '../ui/time-and-days';
import { SchedulePlan } from './schedule-plan';

/** When a schedule runs: once at a time, or on days of the week. */
@Component({
  selector: 'schedules-when',
  imports: [IonItem, IonToggle, TimeAndDays, TranslatePipe],
  template: `
    <ui-time-and-days
      [label]="'ScheduleForm.time' | translate"
      [daysLabel]="'ScheduleForm.repeat' | translate"
      [showDays]="plan().repeats"
      [time]="plan().time"
      (timeChange)="change({ time: $event })"
      [days]="plan().days"
      (daysChange)="change({ days: $event })"
    >
      <ion-item lines="none">
        <ion-toggle [checked]="plan().repeats" (ionChange)="repeat($event.detail.checked)">{{
          'ScheduleForm.repeat' | translate
        }}</ion-toggle>
      </ion-item>
    </ui-time-and-days>
  `,
})
export class ScheduleWhen {
  readonly plan = model.required<SchedulePlan>();
  /** The days that are chosen whenever repetition is turned on; else they stay as they were. */
  readonly daysAnew = input<readonly number[]>();

  protected change = (changes: Partial<SchedulePlan>) =>
    this.plan.update((plan) => ({ ...plan, ...changes }));

  protected repeat(repeats: boolean) {
    const days = this.daysAnew();
    this.change({ repeats, ...(repeats && days && { days }) });
  }
}
