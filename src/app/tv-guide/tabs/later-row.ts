import { Component, effect, inject, input, untracked } from '@angular/core';
import { Programme } from '../../core/model/guide';
import { cloudData } from '../../core/pages/cloud-data';
import { DataService } from '../../core/rest/data.service';
import { GuideRow, RowTitlePipe } from '../programme/guide-row';
import { hasTitle } from '../programme/posters';
import { isTall } from '../programme/programme-card';
import { programmeReminders } from '../programme/programme-reminders';
import { rowOpener } from '../programme/row-opener';
import { GuideState } from './guide-state';
import { ProgrammeRow } from './programme-row';

/** What comes later of one type; it reads itself. */
@Component({
  selector: 'guide-later-row',
  imports: [ProgrammeRow, RowTitlePipe],
  template: `
    <guide-row
      deed="remind"
      [title]="row() | rowTitle"
      [list]="list"
      [tall]="isTall(row().type.key)"
      [hasMore]="(list.value()?.length ?? 0) > 10"
      (act)="reminders.set(box, $event)"
      (all)="open.later(row(), $event, box)"
    />
  `,
})
export class LaterRow {
  readonly row = input.required<GuideRow>();

  protected readonly box = inject(GuideState).box;
  protected readonly open = rowOpener();
  protected readonly reminders = programmeReminders({ isPrefilled: true });
  private readonly ds = inject(DataService).background;
  protected readonly isTall = isTall;

  readonly list = cloudData<Programme[]>((ok, err) => {
    const { type, languages } = this.row();
    const take = (airings: Programme[]) => ok(airings.filter(hasTitle));
    this.ds.getProgramsForLater(20, 0, languages, type.key, false, take, err);
  });

  constructor() {
    effect(() => {
      this.row();
      untracked(() => this.list.load());
    });
  }
}
