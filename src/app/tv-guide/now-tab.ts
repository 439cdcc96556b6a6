import { Component, computed, inject, signal, viewChildren } from '@angular/core';
import { ListEnd } from '../ui/drawn-part';
import { ActiveCard } from './active-card';
import { GuideFilters } from './guide-filters';
import { guideRows } from './guide-row';
import { NowRow } from './now-row';

/** What is on now, a row for each type; further rows are read as the user comes to them. */
@Component({
  selector: 'guide-now-tab',
  imports: [ListEnd, NowRow],
  template: `
    @for (round of [entered()]; track round) {
      @for (row of shown(); track row.key + row.languages) {
        <guide-now-row [row]="row" />
      }
    }
    @if (shown().length < rows().length && isRead()) {
      <ui-list-end (near)="count.set(count() + 1)" />
    }
  `,
})
export class NowTab {
  private readonly active = inject(ActiveCard);
  private readonly filters = inject(GuideFilters);
  /** Turning the phone changes nothing. */
  private readonly first = screen.width > 650 ? 5 : 4;
  protected readonly count = signal(this.first);
  protected readonly entered = signal(0);

  protected readonly rows = computed(() =>
    guideRows(this.filters.types(), this.filters.languages(), true),
  );
  protected readonly shown = computed(() => this.rows().slice(0, this.count()));
  private readonly drawn = viewChildren(NowRow);
  /** The next row waits for the last one's answer. */
  protected readonly isRead = computed(() => this.drawn().at(-1)?.list.state() !== 'loading');

  enter() {
    this.active.clear();
    this.count.set(this.first);
    this.entered.update((times) => times + 1);
  }
}
