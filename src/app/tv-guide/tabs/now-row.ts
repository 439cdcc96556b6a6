import { Component, effect, inject, input, untracked } from '@angular/core';
import { Programme } from '../../core/model/guide';
import { cloudData } from '../../core/pages/cloud-data';
import { DataService } from '../../core/rest/data.service';
import { watchChannel } from '../box/watch-channel';
import { GuideRow, RowTitlePipe } from '../programme/guide-row';
import { isTall } from '../programme/programme-card';
import { rowOpener } from '../programme/row-opener';
import { GuideState } from './guide-state';
import { NowCache } from './now-cache';
import { ProgrammeRow } from './programme-row';

const length = 10;

/** What is on now of one type; it reads itself, at first from the phone. */
@Component({
  selector: 'guide-now-row',
  imports: [ProgrammeRow, RowTitlePipe],
  template: `
    <guide-row
      deed="watch"
      [title]="row() | rowTitle"
      [list]="list"
      [tall]="isTall(row().type.key)"
      [hasMore]="list.value()?.length === length"
      (act)="play(box, $event.channelid, $event)"
      (all)="open.now(row(), $event, box)"
    />
  `,
})
export class NowRow {
  readonly row = input.required<GuideRow>();

  protected readonly box = inject(GuideState).box;
  protected readonly open = rowOpener();
  protected readonly play = watchChannel();
  private readonly ds = inject(DataService).background;
  private readonly cache = inject(NowCache);
  protected readonly isTall = isTall;
  protected readonly length = length;

  readonly list = cloudData<Programme[]>(
    (ok, err) => {
      const { type, languages } = this.row();
      this.ds.getPrograms(length, 0, languages, type.key, false, ok, err);
    },
    (airings) => void this.cache.keep(this.row().key, airings),
  );

  constructor() {
    effect(() => {
      const row = this.row();
      untracked(() => {
        this.list.load();
        void this.cache.read(row).then((known) => {
          if (known && !this.list.value()) this.list.value.set(known);
        });
      });
    });
  }
}
