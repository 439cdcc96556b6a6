/*
 * Requests the upcoming airings of the given section and passes them to a generic row. The effect
 * in the constructor starts a request for the first section and for each later one, and the answer
 * is filtered before it reaches the list. The list is public because lazyRows reads its status and
 * value from outside and loads it again.
 */
import { Component, effect, inject, input, untracked } from '@angular/core';
import { Airing } from '../../core/model/guide';
import { cloudData } from '../../core/pages/cloud-data';
import { DataService } from '../../core/rest/data.service';
import { GuideSection, SectionTitlePipe } from '../programme/guide-section';
import { hasTitle } from '../programme/posters';
import { isTall } from '../programme/programme-card';
import { programmeReminders } from '../programme/programme-reminders';
import { sectionOpener } from '../programme/section-opener';
import { GuideState } from './guide-state';
import { ProgrammeRow } from './programme-row';

/** Loads and shows the upcoming airings of a section. */
@Component({
  selector: 'guide-later-row',
  imports: [ProgrammeRow, SectionTitlePipe],
  template: `
    <guide-row
      action="remind"
      [title]="section() | sectionTitle"
      [list]="list"
      [tall]="isTall(section().type.key)"
      [hasMore]="(list.value()?.length ?? 0) > 10"
      (runAction)="reminders.set(box, $event)"
      (showAll)="sectionOpener.later(section(), $event, box)"
    />
  `,
})
export class LaterRow {
  readonly section = input.required<GuideSection>();

  protected readonly box = inject(GuideState).box;
  protected readonly sectionOpener = sectionOpener();
  protected readonly reminders = programmeReminders({ isPrefilled: true });
  private readonly ds = inject(DataService).background;
  protected readonly isTall = isTall;

  /**
   * The limit in the template counts what the filter leaves of the 20 airings asked for: 14 with a
   * title bring the card for more, 10 do not.
   */
  readonly list = cloudData<Airing[]>((ok, err) => {
    const { type, languages } = this.section();
    const onLoaded = (airings: Airing[]) => ok(airings.filter(hasTitle));
    this.ds.getProgramsForLater(20, 0, languages, type.key, false, onLoaded, err);
  });

  constructor() {
    effect(() => {
      this.section();
      // Only the section may start a load. Signals read inside load would otherwise become
      // dependencies of the effect and could set it off again.
      untracked(() => this.list.load());
    });
  }
}
