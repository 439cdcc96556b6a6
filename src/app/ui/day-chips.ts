/*
 * Draws one checkbox button for each day and keeps the chosen day numbers in the two-way bound
 * `days`. A chip carries its own day number, so the order on screen, Monday first, is independent
 * of the order in the list.
 */
import { Component, computed, input, model } from '@angular/core';
import { weekDays } from '../core/language/localized-time';

/** Selects days of the week, as records list them: ascending, from 0 for Sunday to 6 for Saturday. */
@Component({
  selector: 'ui-day-chips',
  host: { role: 'group' },
  template: `
    @for (chip of chips(); track chip.day) {
      <button
        type="button"
        role="checkbox"
        [attr.aria-checked]="days().includes(chip.day)"
        [attr.aria-label]="chip.name"
        [disabled]="readonly()"
        (click)="toggle(chip.day)"
      >
        {{ chip.letters }}
      </button>
    }
  `,
  styles: `
    :host {
      display: flex;
      justify-content: space-between;
      gap: 3px;
    }
    button {
      flex: 0 1 var(--touch);
      min-width: 0;
      aspect-ratio: 1;
      padding: 0;
      border: 2px solid var(--hairline);
      border-radius: var(--radius-round);
      background: none;
      font: var(--type-small);
      font-weight: 600;
      color: var(--text-quiet);
    }
    [aria-checked='true'] {
      border-color: var(--action);
      background: var(--action);
      color: var(--action-text);
    }
  `,
})
export class DayChips {
  readonly days = model<readonly number[]>([]);
  readonly readonly = input(false);

  /** Starts with Monday. */
  protected readonly chips = computed(() => {
    // Relies on `weekDays()` starting with Sunday, which is moved to the end.
    const [sunday, ...others] = weekDays();
    return [...others, sunday!];
  });

  protected toggle(day: number) {
    // Builds a new array each time, because a signal ignores an update that returns the same one.
    // With [1, 5], toggling 3 gives [1, 3, 5] and toggling 5 gives [1]. Sorting without a
    // comparator compares as text, which is right only because day numbers have a single digit.
    this.days.update((days) =>
      days.includes(day) ? days.filter((other) => other !== day) : [...days, day].toSorted(),
    );
  }
}
