import { formatDate } from '@angular/common';
import { computed, signal } from '@angular/core';

/** The day that a screen shows: today, also after midnight, until the user chooses one. */
export function dayChoice() {
  const now = signal(new Date());
  const chosen = signal<string | undefined>(undefined);
  /** A local date such as "2024-05-31". */
  const daysAgo = (days: number) => {
    const date = new Date(now());
    date.setDate(date.getDate() - days);
    return formatDate(date, 'yyyy-MM-dd', 'en');
  };
  const day = computed(() => chosen() ?? daysAgo(0));
  return {
    day,
    daysAgo,
    choose: (date: string) => chosen.set(date),
    /** Call it before loading the day again. Returns whether another day is shown now. */
    update(): boolean {
      const before = day();
      now.set(new Date());
      return day() !== before;
    },
  };
}
