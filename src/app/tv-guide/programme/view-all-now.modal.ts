/*
 * Shows the airings that are on now in one section, and tunes the set-top box when the action of
 * one is run. The list starts with the airings that the guide passes in, and pages requests
 * further ones in steps of 10. The page provides its own ActiveCard and tuner, so its card state
 * is separate from that of the page below.
 */
import { Component, inject, input, OnInit } from '@angular/core';
import { Airing } from '../../core/model/guide';
import { pagedData } from '../../core/pages/paged-data';
import { DataService } from '../../core/rest/data.service';
import { ActiveCard } from '../set-top-box/active-card';
import { SetTopBox } from '../set-top-box/set-top-box';
import { SetTopBoxTuner, TuningTexts } from '../set-top-box/set-top-box-tuner';
import { GuideSection, SectionTitlePipe } from './guide-section';
import { ProgrammeList } from './programme-list';

const tuningTexts: TuningTexts = {
  noRemoteTitle: 'ViewAllNowPage.invalid',
  noRemoteText: 'EpgMainPage.notify',
  confirmLabel: 'ViewAllNowPage.switchToChannel',
  switchingToNumber: 'ViewAllNowPage.switchingTo',
  invalidNumber: 'ViewAllNowPage.invalid',
};

/** Lists all current airings of a section. */
@Component({
  selector: 'page-view-all-now',
  imports: [ProgrammeList, SectionTitlePipe],
  providers: [ActiveCard, SetTopBoxTuner],
  template: `
    <guide-list
      action="watch"
      [title]="section() | sectionTitle"
      [section]="section()"
      [box]="box()"
      [pages]="pages"
      [airings]="pages.items()"
      (runAction)="
        tuner.tuneToChannel(box(), $event.channelid, { airing: $event, texts: tuningTexts })
      "
    />
  `,
})
export class ViewAllNowPage implements OnInit {
  readonly section = input.required<GuideSection>();
  /** The first page, which the guide has loaded already. */
  readonly loaded = input.required<readonly Airing[]>();
  readonly box = input.required<SetTopBox>();

  private readonly ds = inject(DataService).background;
  protected readonly tuner = inject(SetTopBoxTuner);
  /**
   * Makes the constant above reachable for the template, which can only read members of the class.
   */
  protected readonly tuningTexts = tuningTexts;
  protected readonly pages = pagedData<Airing>(
    (limit, offset, ok, err) => {
      // Read when a page is requested, not when the field is created: required inputs have no
      // value yet at that time.
      const { type, languages } = this.section();
      this.ds.getPrograms(limit, offset, languages, type.key, false, ok, err);
    },
    { pageSize: 10 },
  );

  ngOnInit() {
    // Waits for ngOnInit because loaded is a required input, and reading it in a constructor or
    // field initialiser throws. The 10 equals the page size above.
    this.pages.startWith(this.loaded(), 10);
  }
}
