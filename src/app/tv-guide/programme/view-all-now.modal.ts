import { Component, inject, input, OnInit } from '@angular/core';
import { Airing } from '../../core/model/guide';
import { pagedData } from '../../core/pages/paged-data';
import { DataService } from '../../core/rest/data.service';
import { ActiveCard } from '../set-top-box/active-card';
import { SetTopBox } from '../set-top-box/set-top-box';
import { watchChannel } from '../set-top-box/watch-channel';
import { GuideSection, SectionTitlePipe } from './guide-section';
import { ProgrammeList } from './programme-list';

/** All that is on now of a type. */
@Component({
  selector: 'page-view-all-now',
  imports: [ProgrammeList, SectionTitlePipe],
  providers: [ActiveCard],
  template: `
    <guide-list
      action="watch"
      [title]="section() | rowTitle"
      [section]="section()"
      [box]="box()"
      [pages]="pages"
      [airings]="pages.items()"
      (runAction)="watchChannel(box(), $event.channelid, $event)"
    />
  `,
})
export class ViewAllNowPage implements OnInit {
  readonly section = input.required<GuideSection>();
  /** The first page, which the guide has read already. */
  readonly loaded = input.required<readonly Airing[]>();
  readonly box = input.required<SetTopBox>();

  private readonly ds = inject(DataService).background;
  protected readonly watchChannel = watchChannel({
    noRemote: ['ViewAllNowPage.invalid', 'EpgMainPage.notify'],
    confirmLabel: 'ViewAllNowPage.switchToChannel',
    switching: 'ViewAllNowPage.switchingTo',
    invalid: 'ViewAllNowPage.invalid',
  });
  protected readonly pages = pagedData<Airing>(
    (limit, offset, ok, err) => {
      const { type, languages } = this.section();
      this.ds.getPrograms(limit, offset, languages, type.key, false, ok, err);
    },
    { length: 10 },
  );

  ngOnInit() {
    this.pages.startWith(this.loaded(), 10);
  }
}
