import { Component, computed, inject, input, model } from '@angular/core';
import { TranslateService } from '@ngx-translate/core';

/** Monday first, as people count; the numbers are those of records, 0 being Sunday. */
const week = [
  { day: 1, letters: 'M' },
  { day: 2, letters: 'T' },
  { day: 3, letters: 'W' },
  { day: 4, letters: 'Th' },
  { day: 5, letters: 'F' },
  { day: 6, letters: 'Sa' },
  { day: 0, letters: 'Su' },
];
const aSunday = Date.UTC(2027, 0, 3);

/** The days of the week on which something happens, as records list them: ascending, 0 Sunday to 6 Saturday. */
@Component({
  selector: 'ui-day-chips',
  host: { role: 'group' },
  template: `
    @for (chip of week(); track chip.day) {
      <button
        type="button"
        role="checkbox"
        [attr.aria-checked]="days().includes(chip.day)"
        [attr.aria-label]="chip.name"
        [disabled]="fixed()"
        (click)="turn(chip.day)"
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
  readonly fixed = input(false);

  private readonly translate = inject(TranslateService);
  protected readonly week = computed(() => {
    const language = this.translate.currentLang() ?? 'en';
    const names = new Intl.DateTimeFormat(language, { weekday: 'long', timeZone: 'UTC' });
    return week.map((chip) => ({ ...chip, name: names.format(aSunday + chip.day * 86_400_000) }));
  });

  protected turn(day: number) {
    this.days.update((days) =>
      days.includes(day) ? days.filter((other) => other !== day) : [...days, day].toSorted(),
    );
  }
}
