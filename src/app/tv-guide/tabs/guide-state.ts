import { Service } from '@angular/core';
import { homeRecords } from '../../core/homes/home-records';
import { shownRecord } from '../../core/homes/shown-record';
import { ChannelMeta } from '../../core/model/guide';
import { pageParams } from '../../core/pages/page-params';
import { SetTopBox } from '../set-top-box/set-top-box';
import { homeSetTopBox } from '../set-top-box/home-set-top-box';

declare module '../../core/pages/page-params-types' {
  interface PageParams {
    /** The id of a set-top box of the home in use, and the tables of the guide. */
    EpgMainPage: { id: string; channels: ChannelMeta };
  }
}

/** Whoever opens the guide has just read the list. */
const maxAgeMs = 60_000;

/** The set-top box whose guide is open. */
@Service({ autoProvided: false })
export class GuideState {
  readonly box: SetTopBox;

  constructor() {
    const params = pageParams('EpgMainPage');
    homeRecords(['remotes'], maxAgeMs);
    shownRecord('EpgMainPage', 'remotes', () => params()?.id);
    const openedWith = params();
    this.box = openedWith ? homeSetTopBox(openedWith.id, openedWith.channels) : new SetTopBox();
  }
}
