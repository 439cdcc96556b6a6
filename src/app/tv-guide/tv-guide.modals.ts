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
import type { FavouriteChannelIds } from './channel/favourite-toggle';
import { programmeOpener } from './programme/programme-opener';

export type { ChannelCard };

/** Opens the guide's modals from other features; each call resolves when its modal has closed. */
@Service()
export class TvGuideModals {
  private readonly injector = inject(EnvironmentInjector);
  private readonly open = modalOpener();
  private readonly records = inject(HomeRecords);
  private readonly openChannel = channelOpener();

  /** Opens a channel's schedule, where a set-top box of the current home can be tuned to it. */
  async openChannelPrograms(channel: ChannelCard, boxId: string, meta: ChannelMeta): Promise<void> {
    // The caller's list may be old; it reloads while the user looks around.
    this.records.refresh(['remotes']);
    const life = createEnvironmentInjector([], this.injector);
    const box = runInInjectionContext(life, () => homeSetTopBox(boxId, meta));
    await this.openChannel(channel, box).finally(() => life.destroy());
  }

  /** Opens a programme's details. Without a set-top box there are no actions. */
  openProgram = programmeOpener();

  /** Not used by any page yet. */
  async openSearch(): Promise<void> {
    const { SearchModalPage } = await import('./programme/search.modal');
    await this.open({ component: SearchModalPage, componentProps: { box: new SetTopBox() } });
  }

  /** Changes `fav_channels`. */
  async openChannelPicker(componentProps: {
    channel_list: GuideChannel[];
    fav_channels: FavouriteChannelIds;
  }): Promise<void> {
    const { GenericChannelsListPage } = await import('./channel/generic-channels-list.modal');
    await this.open({ component: GenericChannelsListPage, componentProps });
  }
}
