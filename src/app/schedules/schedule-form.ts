import { Component, computed, input, model, output } from '@angular/core';
import { Form } from '../ui/form';
import { ActType, isComplete, SchedulePlan } from './schedule-plan';
import { ScheduleWhat } from './schedule-what';
import { ScheduleWhen } from './schedule-when';

/** All that the user says of a schedule, and the button that saves it. */
@Component({
  selector: 'schedules-form',
  imports: [Form, ScheduleWhat, ScheduleWhen],
  template: `
    <ui-form
      [ariaLabel]="label()"
      [submitLabel]="action()"
      [canSubmit]="isReady()"
      [busy]="busy()"
      (submitted)="saved.emit()"
    >
      <schedules-when [daysAnew]="daysAnew()" [(plan)]="plan" />
      <schedules-what
        [types]="types()"
        [steps]="steps()"
        [temperatures]="temperatures() ?? []"
        [(plan)]="plan"
      />
    </ui-form>
  `,
})
export class ScheduleForm {
  readonly plan = model.required<SchedulePlan>();
  readonly label = input('');
  /** What the button says. */
  readonly action = input('');
  readonly busy = input(false);
  /** The days that are chosen whenever repetition is turned on; else they stay as they were. */
  readonly daysAnew = input<readonly number[]>();
  /** The kinds of action from which the user may choose; without any the plan's own stays. */
  readonly types = input<readonly ActType[]>([]);
  /** How many steps the dimmer has. */
  readonly steps = input(5);
  /** Those that an air conditioner can hold; undefined for anything else. */
  readonly temperatures = input<readonly number[]>();
  /** Only of a plan that is complete. */
  readonly saved = output();

  protected readonly isReady = computed(() => isComplete(this.plan(), this.temperatures()));
}
