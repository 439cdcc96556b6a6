import { Service } from '@angular/core';
import { notAvailable } from '../core/dialogs/not-available';
import { GuideChannel, Programme } from '../core/model/guide';
import { BoxRecord, GuideBox } from './guide-box';
import { GuideRow } from './guide-row';

/** A channel as its card or row shows it. */
export interface ChannelCard {
  channelid: string;
  channel_name: string;
  thumbnail: string;
}

/** The programme that its details are about: one airing of it or, without `upid`, the programme itself. */
export interface ProgrammeVisit {
  upid?: string;
  programid: string;
  mainprogramid?: string | undefined;
  /** Told by a reminder, which knows no tables of channels. */
  channel_name?: string | undefined;
  channel_number?: string;
  isReminded?: true;
}

/** Opens the screens of the television programme guide; each call ends when its screen has closed. */
@Service()
export class TvGuideModals {
  private readonly notAvailable = notAvailable();

  /** What a channel shows, and the way to switch the set-top box to it. */
  openChannelPrograms = async (_channel: ChannelCard, _box: GuideBox | BoxRecord): Promise<void> =>
    this.notAvailable();

  openProgram = async (
    _programme: ProgrammeVisit,
    _box: GuideBox | BoxRecord = {},
  ): Promise<void> => this.notAvailable();

  /** All that is on now in a row of the guide, beginning with what the guide shows of it. */
  openNowPlaying = async (
    _row: GuideRow,
    _known: readonly Programme[],
    _box: GuideBox,
  ): Promise<void> => this.notAvailable();

  /** The same for what comes later. */
  openLaterThisWeek = async (
    _row: GuideRow,
    _known: readonly Programme[],
    _box: GuideBox,
  ): Promise<void> => this.notAvailable();

  openSearch = async (_box: GuideBox): Promise<void> => this.notAvailable();

  openNumberPad = async (_box: GuideBox): Promise<void> => this.notAvailable();

  openChannelList = async (_box: GuideBox): Promise<void> => this.notAvailable();

  openRemote = async (_box: GuideBox): Promise<void> => this.notAvailable();

  /** Changes the favourites in the map itself; the answer tells whether it did. */
  openChannelPicker(_opened: {
    channel_list: GuideChannel[];
    fav_channels: Record<string, unknown>;
  }): Promise<{ update: boolean } | undefined> {
    this.notAvailable();
    return Promise.resolve(undefined);
  }
}
