import {
  createEnvironmentInjector,
  effect,
  EnvironmentInjector,
  inject,
  runInInjectionContext,
  Service,
  untracked,
} from '@angular/core';
import { modalOpener } from '../core/dialogs/modal-opener';
import { closeModals } from '../core/dialogs/overlays';
import { Say } from '../core/dialogs/say.service';
import { HomeRecords } from '../core/homes/home-records';
import { ChannelMeta, GuideChannel } from '../core/model/guide';
import { GuideBox } from './box/guide-box';
import { homeBox } from './box/home-box';
import { ChannelCard, channelOpener } from './channel/channel-opener';
import { programmeOpener } from './programme/programme-opener';

export type { ChannelCard };

/** Opens the guide's screens for the rest of the application; each call ends when its screen has closed. */
@Service()
export class TvGuideModals {
  private readonly injector = inject(EnvironmentInjector);
  private readonly open = modalOpener();
  private readonly openChannel = channelOpener();
  private readonly records = inject(HomeRecords);
  private readonly say = inject(Say);

  /**
   * What a channel shows, and the way to switch a set-top box of the home in use to it. It closes when
   * the box is gone.
   */
  async openChannelPrograms(channel: ChannelCard, boxId: string, meta: ChannelMeta): Promise<void> {
    const life = createEnvironmentInjector([], this.injector);
    const box = runInInjectionContext(life, () => homeBox(boxId, meta));
    const leaveWithBox = () => {
      if (!this.records.isGone('remotes', boxId)) return;
      untracked(() => {
        closeModals();
        this.say.gone('Gone.remote');
      });
    };
    effect(leaveWithBox, { injector: life });
    await this.openChannel(channel, box).finally(() => life.destroy());
  }

  /** A programme by itself. Without a set-top box the details only tell. */
  openProgram = programmeOpener();

  /** No screen leads there; it is there for others to call. */
  async openSearch(): Promise<void> {
    const { SearchModalPage } = await import('./programme/programme-search.modal');
    await this.open({ component: SearchModalPage, componentProps: { box: new GuideBox() } });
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
