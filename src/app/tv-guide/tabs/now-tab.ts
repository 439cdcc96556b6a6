/*
 * Shows one row per section of current airings, adding rows as the end comes near. Building the
 * tab already fills it, because the constructor calls reload. Later calls choose between reload,
 * which takes the filters anew and starts from the top, and refresh, which only renews outdated
 * rows.
 */
import { Component, inject, viewChildren } from '@angular/core';
import { ListEnd } from '../../ui/scroll-rows';
import { ActiveCard } from '../set-top-box/active-card';
import { NowRow } from './now-row';
import { lazyRows } from './lazy-rows';

/** Lists the current airings by section. */
@Component({
  selector: 'guide-now-tab',
  imports: [ListEnd, NowRow],
  template: `
    @for (section of rows.visibleSections(); track section.key + section.languages) {
      <guide-now-row [section]="section" />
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
    // Field initialisers run before this body, so rows exists by now.
    this.reload();
  }

  reload() {
    this.activeCard.clear();
    this.rows.reset();
  }

  refresh = () => this.rows.refreshOutdated();
}
