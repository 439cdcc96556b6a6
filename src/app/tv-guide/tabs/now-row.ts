/*
 * Shows a section's current airings, using stored ones to bridge the wait for the cloud. For each
 * new section the effect starts the cloud request and the cache lookup side by side, and both fill
 * the same list. Airings from the cloud are also written back to the cache under the section's
 * key.
 */
import { Component, effect, inject, input, untracked } from '@angular/core';
import { Airing } from '../../core/model/guide';
import { cloudData } from '../../core/pages/cloud-data';
import { DataService } from '../../core/rest/data.service';
import { SetTopBoxTuner } from '../set-top-box/set-top-box-tuner';
import { GuideSection, SectionTitlePipe } from '../programme/guide-section';
import { isTall } from '../programme/programme-card';
import { sectionOpener } from '../programme/section-opener';
import { GuideState } from './guide-state';
import { NowCache } from './now-cache';
import { ProgrammeRow } from './programme-row';

/**
 * Serves both as the size of the request and as the test for more: 10 airings suggest that others
 * follow, 9 show that the end is reached.
 */
const pageLength = 10;

/** Loads and shows the current airings of a section, from the cache first. */
@Component({
  selector: 'guide-now-row',
  imports: [ProgrammeRow, SectionTitlePipe],
  template: `
    <guide-row
      action="watch"
      [title]="section() | sectionTitle"
      [list]="list"
      [tall]="isTall(section().type.key)"
      [hasMore]="list.value()?.length === pageLength"
      (runAction)="tuner.tuneToChannel(box, $event.channelid, { airing: $event })"
      (showAll)="sectionOpener.now(section(), $event, box)"
    />
  `,
})
export class NowRow {
  readonly section = input.required<GuideSection>();

  protected readonly box = inject(GuideState).box;
  protected readonly sectionOpener = sectionOpener();
  protected readonly tuner = inject(SetTopBoxTuner);
  private readonly ds = inject(DataService).background;
  private readonly cache = inject(NowCache);
  protected readonly isTall = isTall;
  /**
   * Templates can reach only members of the class, hence this copy of the constant and the one of
   * isTall.
   */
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
      const section = this.section();
      // Keeps signals read while loading from becoming dependencies, so that only a change of
      // section runs the effect again.
      untracked(() => {
        this.list.load();
        void this.cache.load(section).then((cached) => {
          // The cloud may answer before the cache does. Stored airings are older, so they go in
          // only while the list has no value.
          if (cached && !this.list.value()) this.list.value.set(cached);
        });
      });
    });
  }
}
