/*
 * Draws one bar per weekday over a grid whose top is a whole number of steps. The highest value
 * determines the step, the step determines the top of the scale, and both place the lines, while
 * the bars are shares of the same top. A tap stores the index of the bar, which selects the amount
 * in the header.
 */
import { Component, computed, input, linkedSignal } from '@angular/core';
import { TranslatePipe } from '@ngx-translate/core';
import { weekDays } from '../core/language/localized-time';
import { findGridStep } from '../ui/line-chart';
import { MarkedText } from '../ui/marked-text';

/** The average energy of each weekday; a tapped bar shows its value. */
@Component({
  selector: 'sensors-week-bars',
  imports: [MarkedText, TranslatePipe],
  template: `
    <header>
      <h2>
        <ui-marked-text [text]="'PowerStatsPage.weeklyTrends' | translate" />
      </h2>
      <p class="quiet" aria-live="polite">
        @if (values()[selectedDay()]; as value) {
          {{ 'PowerStatsPage.averageEnergy' | translate }}
          <b>{{ 'EnergyCard.amount' | translate: { amount: value.toFixed(1) } }}</b>
        }
      </p>
    </header>
    <div class="chart">
      @for (mark of gridLines(); track mark.at) {
        <span class="mark" [style.bottom.%]="mark.at">{{ mark.text }}</span>
        <i class="line" [style.bottom.%]="mark.at"></i>
      }
      <div class="bars">
        @for (day of weekdays(); track day.day) {
          @let value = values()[$index] ?? 0;
          <button
            type="button"
            [attr.aria-label]="
              day.name + ': ' + ('EnergyCard.amount' | translate: { amount: value.toFixed(1) })
            "
            [attr.aria-pressed]="selectedDay() === $index"
            (click)="selectedDay.set($index)"
          >
            <i [style.--share]="value / maxValue()"></i>
            <span>{{ day.letters }}</span>
          </button>
        }
      </div>
    </div>
  `,
  styleUrl: './week-bars.scss',
})
export class WeekBars {
  /** In kWh, from Sunday; undefined for weekdays without data. */
  readonly values = input.required<readonly (number | undefined)[]>();

  protected readonly weekdays = weekDays;
  /**
   * No bar is selected at -1, and new values set it back to that.
   */
  protected readonly selectedDay = linkedSignal({ source: this.values, computation: () => -1 });
  /**
   * The 0 keeps the maximum finite when the list is empty.
   */
  private readonly highest = computed(() => Math.max(0, ...this.values().map((one) => one ?? 0)));
  private readonly gridStep = computed(() => findGridStep(this.highest(), 4));
  /**
   * Rounds up to whole steps, at least one: a highest value of 7 with a step of 2 gives 8. The
   * small subtraction absorbs rounding errors, so a quotient of 3.0000000000000004 stays at 3
   * steps instead of 4.
   */
  protected readonly maxValue = computed(
    () => this.gridStep() * Math.max(1, Math.ceil(this.highest() / this.gridStep() - 1e-9)),
  );
  /**
   * One line more than there are steps, to include zero: a top of 8 with a step of 2 gives lines
   * at 0, 25, 50, 75 and 100 percent. `toPrecision` turns 0.30000000000000004 into 0.3.
   */
  protected readonly gridLines = computed(() =>
    Array.from({ length: Math.round(this.maxValue() / this.gridStep()) + 1 }, (_, n) => ({
      at: (100 * n * this.gridStep()) / this.maxValue(),
      text: String(Number((n * this.gridStep()).toPrecision(3))),
    })),
  );
}
