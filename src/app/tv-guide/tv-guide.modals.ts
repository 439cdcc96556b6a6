import { Service } from '@angular/core';
import { notAvailable } from '../core/dialogs/not-available';
import { ChannelMeta, GuideChannel, ProviderMap } from '../core/model/guide';
import { Codeset } from '../core/model/infrared';

/** A channel as its card shows it. */
export interface ChannelCard {
  channelid: string;
  channel_name: string;
  thumbnail: string;
}

/** Opens the screens of the television programme guide. */
@Service()
export class TvGuideModals {
  private readonly notAvailable = notAvailable();

  /** What a channel shows, and the way to switch the set-top box to it. */
  openChannelPrograms = (_opened: {
    current: ChannelCard;
    channel_meta: ChannelMeta[3]['channels'];
    channel_meta2: ChannelMeta;
    provider_map: ProviderMap | undefined;
    stb_provider_id: string;
    /** Record id of the blaster, `device_id` its own. */
    sb_id: string;
    device_id: string;
    ir_appliance: object;
    ir_appliance_name: string;
    STBRemote: Codeset[];
  }) => this.notAvailable();

  /** What a programme is about; the user is reminded of the airings in `reminders`. */
  openProgram = (_opened: {
    upid: string;
    programid: string;
    channel_name?: string | undefined;
    channel_number: string | number;
    reminders: { upid: { _id: string } }[];
  }) => this.notAvailable();

  /** Changes the favourites in the map itself; the answer tells whether it did. */
  openChannelPicker(_opened: {
    channel_list: GuideChannel[];
    fav_channels: Record<string, unknown>;
  }): Promise<{ update: boolean } | undefined> {
    this.notAvailable();
    return Promise.resolve(undefined);
  }
}
