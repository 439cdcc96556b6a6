import { Component, inject, viewChildren } from '@angular/core';
import { ListEnd } from '../../ui/scroll-rows';
import { ActiveCard } from '../box/active-card';
import { NowRow } from './now-row';
import { rowsInTurn } from './rows-in-turn';

/** What is on now, a row for each type. */
@Component({
  selector: 'guide-now-tab',
  imports: [ListEnd, NowRow],
  template: `
    @for (row of rows.shown(); track row.key + row.languages) {
      <guide-now-row [row]="row" />
    }
    @if (rows.hasNext()) {
      <ui-list-end (approached)="rows.drawNext()" />
    }
  `,
})
export class NowTab {
  private readonly active = inject(ActiveCard);
  private readonly drawn = viewChildren(NowRow);
  protected readonly rows = rowsInTurn({ deed: 'watch', drawn: this.drawn });

  constructor() {
    this.enter();
  }

  enter() {
    this.active.clear();
    this.rows.begin();
  }

  renew = () => this.rows.renew();
}
