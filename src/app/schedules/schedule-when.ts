import { Component, input, model } from '@angular/core';
import { IonItem } from '@ionic/angular/ion-item';
import { IonList } from '@ionic/angular/ion-list';
import { IonToggle } from '@ionic/angular/ion-toggle';
import { TranslatePipe } from '@ngx-translate/core';
import { DayChips } from '../ui/day-chips';
import { TimeField } from '../ui/time-field';
import { SchedulePlan } from './schedule-plan';

/** When a schedule runs: once at a time, or on days of the week. */
@Component({
  selector: 'schedules-when',
  imports: [DayChips, IonItem, IonList, IonToggle, TimeField, TranslatePipe],
  template: `
    <ion-list>
      <ui-time-field
        [large]="true"
        [label]="'ScheduleForm.time' | translate"
        [value]="plan().time"
        (valueChange)="change({ time: $event })"
      />
      <ion-item lines="none">
        <ion-toggle [checked]="plan().repeats" (ionChange)="repeat($event.detail.checked)">{{
          'ScheduleForm.repeat' | translate
        }}</ion-toggle>
      </ion-item>
      @if (plan().repeats) {
        <ui-day-chips
          [attr.aria-label]="'ScheduleForm.repeat' | translate"
          [days]="plan().days"
          (daysChange)="change({ days: $event })"
        />
      }
    </ion-list>
  `,
  styles: `
    ion-list.ios {
      border-radius: var(--radius-tile);
      background: var(--item-bg);
    }
    ui-time-field {
      margin-inline-start: var(--space-4);
      border-bottom: 1px solid var(--hairline);
    }
    ui-day-chips {
      padding: 0 var(--space-4) var(--space-4);
    }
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
