import { Component, inject, viewChildren } from '@angular/core';
import { ListEnd } from '../../ui/scroll-rows';
import { ActiveCard } from '../set-top-box/active-card';
import { NowRow } from './now-row';
import { lazyRows } from './lazy-rows';

/** What is on now, a row for each type. */
@Component({
  selector: 'guide-now-tab',
  imports: [ListEnd, NowRow],
  template: `
    @for (row of rows.visibleSections(); track row.key + row.languages) {
      <guide-now-row [section]="row" />
    }
    @if (rows.hasNext()) {
      <ui-list-end (approached)="rows.showNext()" />
    }
  `,
})
export class NowTab {
  private readonly activeCard = inject(ActiveCard);
  private readonly renderedRows = viewChildren(NowRow);
  protected readonly rows = lazyRows({ action: 'watch', renderedRows: this.renderedRows });

  constructor() {
    this.reload();
  }

  reload() {
    this.activeCard.clear();
    this.rows.reset();
  }

  refresh = () => this.rows.refreshOutdated();
}
