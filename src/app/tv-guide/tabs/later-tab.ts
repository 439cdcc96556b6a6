import { Component, computed, inject, viewChildren } from '@angular/core';
import { TranslatePipe } from '@ngx-translate/core';
import { ListEnd } from '../../ui/drawn-part';
import { ActiveCard } from '../box/active-card';
import { GuideState } from './guide-state';
import { LaterRow } from './later-row';
import { programmeReminders } from '../programme/programme-reminders';
import { ProgrammeRow, RowReading } from './programme-row';
import { rowsInTurn } from './rows-in-turn';
import { storedReminders } from '../programme/stored-reminders';

/** What comes later: first that of which the user will be reminded, then a row for each type. */
@Component({
  selector: 'guide-later-tab',
  imports: [LaterRow, ListEnd, ProgrammeRow, TranslatePipe],
  template: `
    @if (reminded.value() || reminded.state() === 'failed') {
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
      <ui-list-end (near)="rows.drawNext()" />
    }
  `,
})
export class LaterTab {
  protected readonly box = inject(GuideState).box;
  protected readonly reminders = programmeReminders();
  private readonly active = inject(ActiveCard);
  private readonly drawn = viewChildren(LaterRow);
  protected readonly rows = rowsInTurn({ deed: 'remind', drawn: this.drawn });

  private readonly stored = storedReminders(() => this.box);
  protected readonly reminded: RowReading = {
    ...this.stored,
    value: computed(() => {
      const airings = this.box.reminders();
      return airings.length ? airings : undefined;
    }),
  };

  constructor() {
    // The other tabs lead to programmes too, which tell whether the user will be reminded.
    if (this.box.id) this.stored.load();
  }

  enter() {
    this.active.clear();
    this.stored.load();
    this.rows.begin();
  }

  renew() {
    this.stored.load();
    this.rows.renew();
  }
}
