import {
  createEnvironmentInjector,
  EnvironmentInjector,
  inject,
  runInInjectionContext,
  Service,
} from '@angular/core';
import { modalOpener } from '../core/dialogs/modal-opener';
import { HomeRecords } from '../core/homes/home-records';
import { ChannelMeta, GuideChannel } from '../core/model/guide';
import { SetTopBox } from './set-top-box/set-top-box';
import { homeSetTopBox } from './set-top-box/home-set-top-box';
import { ChannelCard, channelOpener } from './channel/channel-opener';
import { programmeOpener } from './programme/programme-opener';

export type { ChannelCard };

/** Opens the guide's screens for the rest of the application; each call ends when its screen has closed. */
@Service()
export class TvGuideModals {
  private readonly injector = inject(EnvironmentInjector);
  private readonly open = modalOpener();
  private readonly records = inject(HomeRecords);
  private readonly openChannel = channelOpener();

  /** What a channel shows, and the way to switch a set-top box of the home in use to it. */
  async openChannelPrograms(channel: ChannelCard, boxId: string, meta: ChannelMeta): Promise<void> {
    // The screen below may have stayed open for long; here the user looks around before he taps.
    this.records.refresh(['remotes']);
    const life = createEnvironmentInjector([], this.injector);
    const box = runInInjectionContext(life, () => homeSetTopBox(boxId, meta));
    await this.openChannel(channel, box).finally(() => life.destroy());
  }

  /** A programme by itself. Without a set-top box the details only tell. */
  openProgram = programmeOpener();

  /** No screen leads there; it is there for others to call. */
  async openSearch(): Promise<void> {
    const { SearchModalPage } = await import('./programme/search.modal');
    await this.open({ component: SearchModalPage, componentProps: { box: new SetTopBox() } });
  }

  /** Changes the favourites in the map itself; the answer tells whether it did. */
  async openChannelPicker(componentProps: {
    channel_list: GuideChannel[];
    fav_channels: Record<string, unknown>;
  }): Promise<{ update: boolean } | undefined> {
    const { GenericChannelsListPage } = await import('./channel/generic-channels-list.modal');
    return this.open({ component: GenericChannelsListPage, componentProps });
  }
}
