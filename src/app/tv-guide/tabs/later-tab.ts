import { Component, computed, inject, viewChildren } from '@angular/core';
import { TranslatePipe } from '@ngx-translate/core';
import { ListEnd } from '../../ui/scroll-rows';
import { ActiveCard } from '../box/active-card';
import { programmeReminders, remindersOf } from '../programme/programme-reminders';
import { GuideState } from './guide-state';
import { LaterRow } from './later-row';
import { ProgrammeRow, RowReading } from './programme-row';
import { rowsInTurn } from './rows-in-turn';

/** What comes later: first that of which the user will be reminded, then a row for each type. */
@Component({
  selector: 'guide-later-tab',
  imports: [LaterRow, ListEnd, ProgrammeRow, TranslatePipe],
  template: `
    @if (reminded.value() || reminded.status() === 'failed') {
      <guide-row
        deed="forget"
        [title]="'EpgMainPage.reminders' | translate"
        [list]="reminded"
        [tall]="true"
        (act)="reminders.remove(box, $event)"
      />
    }
    @for (row of rows.shown(); track row.key + row.languages) {
      <guide-later-row [row]="row" />
    }
    @if (rows.hasNext()) {
      <ui-list-end (approached)="rows.drawNext()" />
    }
  `,
})
export class LaterTab {
  protected readonly box = inject(GuideState).box;
  protected readonly reminders = programmeReminders();
  private readonly active = inject(ActiveCard);
  private readonly drawn = viewChildren(LaterRow);
  protected readonly rows = rowsInTurn({ deed: 'remind', drawn: this.drawn });

  protected readonly reminded: RowReading = {
    ...this.box.reminders,
    value: computed(() => {
      const airings = remindersOf(this.box);
      return airings.length ? airings : undefined;
    }),
  };

  enter() {
    this.active.clear();
    this.box.reminders.load();
    this.rows.begin();
  }

  renew() {
    this.box.reminders.load();
    this.rows.renew();
  }
}
