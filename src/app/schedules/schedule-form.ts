import { Component, computed, input, model, output } from '@angular/core';
import { Form } from '../ui/form';
import { ActType, isScheduleComplete, ScheduleDraft } from './schedule-draft';
import { ScheduleActionFields } from './schedule-action-fields';
import { ScheduleTimeFields } from './schedule-time-fields';

/** The form for creating or editing a schedule. */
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
      <schedules-time-fields [defaultDays]="defaultDays()" [(draft)]="draft" />
      <schedules-action-fields
        [actionTypes]="actionTypes()"
        [dimmerSteps]="dimmerSteps()"
        [temperatures]="temperatures() ?? []"
        [(draft)]="draft"
      />
    </ui-form>
  `,
})
export class ScheduleForm {
  readonly draft = model.required<ScheduleDraft>();
  readonly label = input('');
  readonly buttonLabel = input('');
  readonly busy = input(false);
  /** Preselected when repetition is turned on; if undefined, the days stay as they were. */
  readonly defaultDays = input<readonly number[]>();
  /** The action types that can be chosen; if empty, the type is fixed. */
  readonly actionTypes = input<readonly ActType[]>([]);
  readonly dimmerSteps = input(5);
  /** Temperatures that an air conditioner supports; undefined for other appliances. */
  readonly temperatures = input<readonly number[]>();
  /** Emitted only if the values are complete. */
  readonly saved = output();

  protected readonly isReady = computed(() =>
    isScheduleComplete(this.draft(), this.temperatures()),
  );
}
