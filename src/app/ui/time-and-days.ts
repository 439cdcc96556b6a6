/*
 * Arranges a time field, the home's time zone, the parent's own rows and the day chips in one
 * card. It has no logic of its own: `time` and `days` are bound both ways, so changes in the two
 * fields pass straight through to the parent.
 */
import { Component, input, model } from '@angular/core';
import { IonList } from '@ionic/angular/ion-list';
import { DayChips } from './day-chips';
import { HomeTimeZone } from './home-time-zone';
import { TimeField } from './time-field';

/** Card for the time and days of a schedule. Projected rows stand between the two. */
@Component({
  selector: 'ui-time-and-days',
  imports: [DayChips, HomeTimeZone, IonList, TimeField],
  template: `
    <ion-list>
      <ui-time-field [large]="true" [label]="label()" [(value)]="time" />
      <ui-home-time-zone />
      <ng-content />
      @if (showDays()) {
        <ui-day-chips [attr.aria-label]="daysLabel() || label()" [(days)]="days" />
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
    ui-home-time-zone {
      padding: var(--space-2) var(--space-4);
    }
    ui-day-chips {
      padding: var(--days-top, 0) var(--space-4) var(--space-4);
    }
  `,
})
export class TimeAndDays {
  readonly label = input('');
  /**
   * Names the chips for screen readers; if empty, `label` does.
   */
  readonly daysLabel = input('');
  /**
   * Removes the chips only; `days` keeps its value.
   */
  readonly showDays = input(true);
  /** "07:05" */
  readonly time = model('');
  readonly days = model<readonly number[]>([]);
}
