import { Component, computed, input, model, output } from '@angular/core';
import { Form } from '../ui/form';
import { ActType, isScheduleComplete, ScheduleDraft } from './schedule-draft';
import { ScheduleActionFields } from './schedule-action-fields';
import { ScheduleTimeFields } from './schedule-time-fields';

/** All that the user says of a schedule, and the button that saves it. */
@Component({
  selector: 'schedules-form',
  imports: [Form, ScheduleActionFields, ScheduleTimeFields],
  template: `
    <ui-form
      [ariaLabel]="label()"
      [submitLabel]="buttonLabel()"
      [canSubmit]="isReady()"
      [busy]="busy()"
      (submitted)="saved.emit()"
    >
      <schedules-time-fields [defaultDays]="defaultDays()" [(draft)]="plan" />
      <schedules-action-fields
        [actionTypes]="actionTypes()"
        [dimmerSteps]="dimmerSteps()"
        [temperatures]="temperatures() ?? []"
        [(draft)]="plan"
      />
    </ui-form>
  `,
})
export class ScheduleForm {
  readonly plan = model.required<ScheduleDraft>();
  readonly label = input('');
  /** What the button says. */
  readonly buttonLabel = input('');
  readonly busy = input(false);
  /** The days that are chosen whenever repetition is turned on; else they stay as they were. */
  readonly defaultDays = input<readonly number[]>();
  /** The kinds of action from which the user may choose; without any the plan's own stays. */
  readonly actionTypes = input<readonly ActType[]>([]);
  /** How many steps the dimmer has. */
  readonly dimmerSteps = input(5);
  /** Those that an air conditioner can hold; undefined for anything else. */
  readonly temperatures = input<readonly number[]>();
  /** Only of a plan that is complete. */
  readonly saved = output();

  protected readonly isReady = computed(() => isScheduleComplete(this.plan(), this.temperatures()));
}
