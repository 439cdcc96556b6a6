/*
 * Pages through the upcoming airings of one section and lets the user set reminders from the list.
 * The first airings come from the opener through an input, later ones from the cloud in pages of
 * 10. All of them pass a title filter before they are shown, and a chosen airing goes to the
 * reminders together with the box.
 */
import { Component, computed, inject, input, OnInit } from '@angular/core';
import { TranslatePipe } from '@ngx-translate/core';
import { Airing } from '../../core/model/guide';
import { pagedData } from '../../core/pages/paged-data';
import { DataService } from '../../core/rest/data.service';
import { ActiveCard } from '../set-top-box/active-card';
import { SetTopBox } from '../set-top-box/set-top-box';
import { GuideSection, SectionTitlePipe } from './guide-section';
import { hasTitle } from './posters';
import { ProgrammeList } from './programme-list';
import { programmeReminders } from './programme-reminders';

/** Lists all upcoming airings of a section. */
@Component({
  selector: 'page-later-this-week',
  imports: [ProgrammeList, SectionTitlePipe, TranslatePipe],
  providers: [ActiveCard],
  template: `
    <guide-list
      action="remind"
      [title]="'LaterThisWeekPage.title' | translate: { type: section() | sectionTitle }"
      [section]="section()"
      [box]="box()"
      [pages]="pages"
      [airings]="airings()"
      (runAction)="reminders.set(box(), $event)"
    />
  `,
})
export class LaterThisWeekPage implements OnInit {
  readonly section = input.required<GuideSection>();
  /** Those of the first 20 airings that have a title; the guide has loaded them already. */
  readonly loaded = input.required<readonly Airing[]>();
  readonly box = input.required<SetTopBox>();

  private readonly ds = inject(DataService).background;
  protected readonly reminders = programmeReminders();
  protected readonly pages = pagedData<Airing>(
    (limit, offset, ok, err) => {
      // Read on each request, since a required input has no value yet while the fields are
      // initialised.
      const { type, languages } = this.section();
      this.ds.getProgramsForLater(limit, offset, languages, type.key, false, ok, err);
    },
    { pageSize: 10 },
  );
  /** Untitled airings count for paging but are not shown. */
  protected readonly airings = computed(() => this.pages.items().filter(hasTitle));

  ngOnInit() {
    // Says 20, not the length of `loaded()`: if 3 of the first 20 had no title, 17 are passed, yet
    // the cloud's list has been read up to 20.
    this.pages.startWith(this.loaded(), 20);
  }
}
