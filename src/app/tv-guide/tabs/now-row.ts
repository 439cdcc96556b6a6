import { Component, effect, inject, input, untracked } from '@angular/core';
import { Airing } from '../../core/model/guide';
import { cloudData } from '../../core/pages/cloud-data';
import { DataService } from '../../core/rest/data.service';
import { watchChannel } from '../set-top-box/watch-channel';
import { GuideSection, SectionTitlePipe } from '../programme/guide-section';
import { isTall } from '../programme/programme-card';
import { sectionOpener } from '../programme/section-opener';
import { GuideState } from './guide-state';
import { NowCache } from './now-cache';
import { ProgrammeRow } from './programme-row';

const pageLength = 10;

/** What is on now of one type; it reads itself, at first from the phone. */
@Component({
  selector: 'guide-now-row',
  imports: [ProgrammeRow, SectionTitlePipe],
  template: `
    <guide-row
      action="watch"
      [title]="section() | rowTitle"
      [list]="list"
      [tall]="isTall(section().type.key)"
      [hasMore]="list.value()?.length === pageLength"
      (runAction)="watchChannel(box, $event.channelid, $event)"
      (showAll)="sectionOpener.now(section(), $event, box)"
    />
  `,
})
export class NowRow {
  readonly section = input.required<GuideSection>();

  protected readonly box = inject(GuideState).box;
  protected readonly sectionOpener = sectionOpener();
  protected readonly watchChannel = watchChannel();
  private readonly ds = inject(DataService).background;
  private readonly cache = inject(NowCache);
  protected readonly isTall = isTall;
  protected readonly pageLength = pageLength;

  readonly list = cloudData<Airing[]>(
    (ok, err) => {
      const { type, languages } = this.section();
      this.ds.getPrograms(pageLength, 0, languages, type.key, false, ok, err);
    },
    (airings) => void this.cache.store(this.section().key, airings),
  );

  constructor() {
    effect(() => {
      const row = this.section();
      untracked(() => {
        this.list.load();
        void this.cache.load(row).then((known) => {
          if (known && !this.list.value()) this.list.value.set(known);
        });
      });
    });
  }
}
