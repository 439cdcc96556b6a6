import { Service } from '@angular/core';
import { homeRecords } from '../../core/homes/home-records';
import { shownRecord } from '../../core/homes/shown-record';
import { ChannelMeta } from '../../core/model/guide';
import { pageParams } from '../../core/pages/page-params';
import { SetTopBox } from '../set-top-box/set-top-box';
import { homeSetTopBox } from '../set-top-box/home-set-top-box';

declare module '../../core/pages/page-params-types' {
  interface PageParams {
    /** The id of a set-top box of the current home, and the guide's channels. */
    EpgMainPage: { id: string; channels: ChannelMeta };
  }
}

/** The page that opens the guide has just loaded the list. */
const maxAgeMs = 60_000;

/** Provides the set-top box whose guide is open. */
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
