/*
 * Edits the time, the repetition and the days of a draft that the parent binds. Every change goes
 * through `change`, which hands the parent a new draft with the other fields as they were. Turning
 * repetition off leaves the chosen days in the draft.
 */
import { Component, input, model } from '@angular/core';
import { IonItem } from '@ionic/angular/ion-item';
import { IonToggle } from '@ionic/angular/ion-toggle';
import { TranslatePipe } from '@ngx-translate/core';
import { TimeAndDays } from '../ui/time-and-days';
import { ScheduleDraft } from './schedule-draft';

/** The fields for when a schedule runs: once, or on days of the week. */
@Component({
  selector: 'schedules-time-fields',
  imports: [IonItem, IonToggle, TimeAndDays, TranslatePipe],
  template: `
    <ui-time-and-days
      [label]="'ScheduleForm.time' | translate"
      [daysLabel]="'ScheduleForm.repeat' | translate"
      [showDays]="draft().repeats"
      [time]="draft().time"
      (timeChange)="change({ time: $event })"
      [days]="draft().days"
      (daysChange)="change({ days: $event })"
    >
      <ion-item lines="none">
        <ion-toggle [checked]="draft().repeats" (ionChange)="setRepeats($event.detail.checked)">{{
          'ScheduleForm.repeat' | translate
        }}</ion-toggle>
      </ion-item>
    </ui-time-and-days>
  `,
})
export class ScheduleTimeFields {
  readonly draft = model.required<ScheduleDraft>();
  /** Preselected when repetition is turned on; if undefined, the days stay as they were. */
  readonly defaultDays = input<readonly number[]>();

  /**
   * Makes a copy because a signal compares objects by identity: a draft changed in place would not
   * count as new.
   */
  protected change = (changes: Partial<ScheduleDraft>) =>
    this.draft.update((draft) => ({ ...draft, ...changes }));

  protected setRepeats(repeats: boolean) {
    const days = this.defaultDays();
    // Spreading false or undefined adds nothing, so turning repetition off passes `repeats` alone.
    // With `defaultDays` [1, 2], turning it on replaces the days by 1 and 2.
    this.change({ repeats, ...(repeats && days && { days }) });
  }
}
