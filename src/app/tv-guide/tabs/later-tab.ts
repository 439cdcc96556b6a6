/*
 * Shows the airings with a reminder in a row of their own, above section rows that appear step by
 * step. The reminders come from the set-top box in GuideState, the sections from lazyRows, which
 * has none until reload runs. After that, refresh is the lighter call: it keeps the rows and loads
 * only the outdated ones again.
 */
import { Component, computed, inject, viewChildren } from '@angular/core';
import { TranslatePipe } from '@ngx-translate/core';
import { ListEnd } from '../../ui/scroll-rows';
import { ActiveCard } from '../set-top-box/active-card';
import { programmeReminders, getReminders } from '../programme/programme-reminders';
import { GuideState } from './guide-state';
import { LaterRow } from './later-row';
import { ProgrammeRow, RowData } from './programme-row';
import { lazyRows } from './lazy-rows';

/** Lists airings that have a reminder, then the upcoming ones by section. */
@Component({
  selector: 'guide-later-tab',
  imports: [LaterRow, ListEnd, ProgrammeRow, TranslatePipe],
  template: `
    @if (remindedAirings.value() || remindedAirings.status() === 'failed') {
      <guide-row
        action="forget"
        [title]="'EpgMainPage.reminders' | translate"
        [list]="remindedAirings"
        [tall]="true"
        (runAction)="reminders.remove(box, $event)"
      />
    }
    @for (section of rows.visibleSections(); track section.key + section.languages) {
      <guide-later-row [section]="section" />
    }
    @if (rows.hasNext()) {
      <ui-list-end (approached)="rows.showNext()" />
    }
  `,
})
export class LaterTab {
  protected readonly box = inject(GuideState).box;
  protected readonly reminders = programmeReminders();
  private readonly activeCard = inject(ActiveCard);
  private readonly renderedRows = viewChildren(LaterRow);
  protected readonly rows = lazyRows({ action: 'remind', renderedRows: this.renderedRows });

  /**
   * Borrows status and load from the box's reminders but replaces the value, so that a generic row
   * can show them. The box field has to be initialised before this one.
   */
  protected readonly remindedAirings: RowData = {
    ...this.box.reminders,
    value: computed(() => {
      // An empty list becomes undefined, which hides the whole row in the template unless loading
      // has failed.
      const airings = getReminders(this.box);
      return airings.length ? airings : undefined;
    }),
  };

  reload() {
    this.activeCard.clear();
    this.box.reminders.load();
    this.rows.reset();
  }

  /**
   * Unlike reload, this leaves the number of visible rows, the scroll position and the active card
   * alone.
   */
  refresh() {
    this.box.reminders.load();
    this.rows.refreshOutdated();
  }
}
