import { Component, effect, inject, input, untracked } from '@angular/core';
import { Programme } from '../../core/model/guide';
import { reading } from '../../core/pages/reading';
import { DataService } from '../../core/rest/data.service';
import { watchChannel } from '../box/watch-channel';
import { GuideRow } from '../programme/guide-row';
import { GuideState } from './guide-state';
import { NowCache } from './now-cache';
import { isTall } from '../programme/programme-card';
import { ProgrammeRow } from './programme-row';
import { TvGuideModals } from '../tv-guide.modals';

const length = 10;

/** What is on now of one type; it reads itself, at first from the phone. */
@Component({
  selector: 'guide-now-row',
  imports: [ProgrammeRow],
  template: `
    <guide-row
      deed="watch"
      [title]="row().title"
      [list]="list"
      [tall]="isTall(row().type)"
      [hasMore]="list.value()?.length === length"
      (act)="play(box, $event.channelid, $event)"
      (all)="modals.openNowPlaying(row(), $event, box)"
    />
  `,
})
export class NowRow {
  readonly row = input.required<GuideRow>();

  protected readonly box = inject(GuideState).box;
  protected readonly modals = inject(TvGuideModals);
  protected readonly play = watchChannel();
  private readonly ds = inject(DataService);
  private readonly cache = inject(NowCache);
  protected readonly isTall = isTall;
  protected readonly length = length;

  readonly list = reading<Programme[]>(
    (ok, err) => {
      const { type, languages } = this.row();
      this.ds.getPrograms(length, 0, languages, type, false, ok, err);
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
