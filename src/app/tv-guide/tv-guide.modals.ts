import { inject, Service } from '@angular/core';
import { modalOpener } from '../core/dialogs/modal-opener';
import { GuideChannel, Programme } from '../core/model/guide';
import { soon } from '../core/pages/attempts';
import { DataService } from '../core/rest/data.service';
import { answerOf } from '../core/requests';
import { boxOf, BoxRecord, GuideBox } from './box/guide-box';
import { GuideRow } from './programme/guide-row';
import { programmeOpener } from './programme/programme-opener';

/** A channel as its card or row shows it. */
export interface ChannelCard {
  channelid: string;
  channel_name: string;
  thumbnail: string;
}

/** Opens the screens of the television programme guide; each call ends when its screen has closed. */
@Service()
export class TvGuideModals {
  private readonly ds = inject(DataService);
  private readonly open = modalOpener();

  /** What a channel shows, and the way to switch the set-top box to it. */
  async openChannelPrograms(channel: ChannelCard, known: GuideBox | BoxRecord): Promise<void> {
    const { ChannelProgramsPage } = await import('./channel/channel-programs.modal');
    const box = boxOf(known);
    if (box !== known && box.provider) {
      const numbers = answerOf((ok, err) =>
        this.ds.getProviderMap(
          box.provider,
          ([map]) => {
            box.numbers.set(map);
            ok(map);
          },
          err,
          false,
        ),
      );
      box.settle = () => soon(numbers);
    }
    await this.open({
      component: ChannelProgramsPage,
      componentProps: { channel, box },
      cssClass: 'wide',
    });
  }

  openProgram = programmeOpener();

  /** All that is on now in a row of the guide, beginning with what the guide shows of it. */
  async openNowPlaying(row: GuideRow, known: readonly Programme[], box: GuideBox): Promise<void> {
    const { ViewAllNowPage } = await import('./programme/view-all-now.modal');
    await this.open({
      component: ViewAllNowPage,
      componentProps: { row, known, box },
      cssClass: 'wide',
    });
  }

  /** The same for what comes later. */
  async openLaterThisWeek(
    row: GuideRow,
    known: readonly Programme[],
    box: GuideBox,
  ): Promise<void> {
    const { LaterThisWeekPage } = await import('./programme/later-this-week.modal');
    await this.open({
      component: LaterThisWeekPage,
      componentProps: { row, known, box },
      cssClass: 'wide',
    });
  }

  async openSearch(box: GuideBox): Promise<void> {
    const { SearchModalPage } = await import('./programme/programme-search.modal');
    await this.open({ component: SearchModalPage, componentProps: { box } });
  }

  async openNumberPad(box: GuideBox): Promise<void> {
    const { NumPadPage } = await import('./box/number-pad.modal');
    await this.open({ component: NumPadPage, componentProps: { box } });
  }

  async openRemote(box: GuideBox): Promise<void> {
    const { RemoteModalPage } = await import('./box/remote.modal');
    await this.open({ component: RemoteModalPage, componentProps: { box } });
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
