import { Component, computed, input, model } from '@angular/core';
import { weekDays } from '../core/language/localized-time';

/** The days of the week on which something happens, as records list them: ascending, 0 Sunday to 6 Saturday. */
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
  /** Only shows them. */
  readonly readonly = input(false);

  /** Monday first, as people count. */
  protected readonly chips = computed(() => {
    const [sunday, ...others] = weekDays();
    return [...others, sunday!];
  });

  protected toggle(day: number) {
    this.days.update((days) =>
      days.includes(day) ? days.filter((other) => other !== day) : [...days, day].toSorted(),
    );
  }
}
