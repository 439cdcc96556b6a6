import { signal } from '@angular/core';
import { getChannelThumbnailLink, switchToChannel } from '../../core/utils/channels';
import { blasterOf, RemoteControl } from '../../core/infrared/key-signal';
import { pairedTelevision, televisionsOf } from '../../core/infrared/televisions';
import {
  ChannelMeta,
  GuideChannels,
  Programme,
  ProgrammeInfo,
  ProviderChannelMap,
} from '../../core/model/guide';
import { Codeset, IrAppliance } from '../../core/model/infrared';
import { CloudData } from '../../core/pages/cloud-data';

export interface FavouriteProgramme {
  doc: { programid: string; fav_program_id: string; program: ProgrammeInfo };
}

/** Where a box has from what it knows; what is left out it does not know. */
interface BoxSources {
  /** The id of its appliance. */
  id: string;
  meta: ChannelMeta;
  /** All infrared appliances of the home. */
  appliances: () => readonly IrAppliance[];
  /** The box's own record among them. */
  appliance: () => IrAppliance | undefined;
  codeset: () => Codeset | undefined;
  map: () => ProviderChannelMap | undefined;
  reminders: CloudData<readonly Programme[]>;
  favourites: CloudData<readonly FavouriteProgramme[]>;
  hasRemote: () => Promise<unknown>;
  hasNumbers: () => Promise<unknown>;
}

const noChannels: ChannelMeta = [{}, {}, {}, { channels: {} }];

/**
 * The set-top box that a guide is about, as the home has it now; all screens of the guide share it, and
 * see what changes. Without sources it is nobody's: programmes can be looked at, but not watched.
 */
export class GuideBox {
  readonly id: string | null;
  readonly channels: GuideChannels;
  readonly languages: readonly string[];
  readonly codeset: () => Codeset | undefined;
  /** The airings of which the user will be reminded. */
  readonly reminders: CloudData<readonly Programme[]>;
  /** The programmes that he likes. */
  readonly favourites: CloudData<readonly FavouriteProgramme[]>;
  /** Over when its remote has come, or cannot be had within a few seconds; a missing one is read anew. */
  readonly hasRemote: () => Promise<unknown>;
  /** The same for its provider's numbers. */
  readonly hasNumbers: () => Promise<unknown>;
  private readonly meta: ChannelMeta;
  private readonly appliances: () => readonly IrAppliance[];
  private readonly appliance: () => IrAppliance | undefined;
  private readonly map: () => ProviderChannelMap | undefined;

  constructor(from: Partial<BoxSources> = {}) {
    this.id = from.id ?? null;
    this.meta = from.meta ?? noChannels;
    this.channels = this.meta[3].channels;
    this.languages = this.meta[0].languages ?? [];
    this.appliances = from.appliances ?? (() => []);
    this.appliance = from.appliance ?? nothing;
    this.codeset = from.codeset ?? nothing;
    this.map = from.map ?? nothing;
    this.reminders = from.reminders ?? unread<Programme>();
    this.favourites = from.favourites ?? unread<FavouriteProgramme>();
    this.hasRemote = from.hasRemote ?? (() => Promise.resolve());
    this.hasNumbers = from.hasNumbers ?? (() => Promise.resolve());
  }

  name = () => this.appliance()?.name ?? '';
  /** The id of the company that brings its channels. */
  provider = () => this.appliance()?.stb_provider_id ?? '';
  /** What sends for it: the id of its record, and its own. */
  blaster = () => blasterOf(this.appliance() ?? {});
  televisions = () => televisionsOf(this.appliances());
  /** The television that the box belongs to. */
  paired = () => pairedTelevision(this.appliance(), this.appliances());

  /** The provider's numbers, by his own ids of the channels. */
  numbers = () => this.map()?.[0];
  /** His ids of the channels by their numbers. */
  channelsByNumber = () => this.map()?.[1] ?? {};

  channelName = (channel: string) => this.channels[channel]?.channelname ?? '';
  logoOf = (channel: string) => getChannelThumbnailLink(this.channelName(channel));

  /** The provider's number of a channel as it is shown; undefined when nobody knows it. */
  numberOf(channel: string): string | undefined {
    const [numbers, sources] = [this.numbers(), this.channels[channel]?.source2_channel_id];
    if (!numbers || !sources) return undefined;
    const source = sources.find((one) => one in numbers);
    if (source === undefined) return sources.length < 2 ? '' : undefined;
    const number = String(numbers[source]);
    return number === 'unknown' ? undefined : number;
  }

  /** Its remote in the hand; nothing before its codeset has come. */
  control(): RemoteControl | undefined {
    const [blaster, codeset] = [this.blaster(), this.codeset()];
    if (!blaster || !codeset) return undefined;
    const { _id: userdevice, wd_id: device } = blaster;
    return { ir_app: this.id ?? '', device, userdevice, codesetId: codeset._id, codeset };
  }

  /** Over when it is known by what it can be tuned to a channel. */
  settle = () => Promise.all([this.hasRemote(), this.hasNumbers()]);

  /** What tunes the box to a channel of the guide; nothing when its number is not known. */
  tuningTo = (channel: string) => this.tuning(channel);
  /** What tunes the box to a number; nothing when its remote cannot dial that. */
  tuningFor = (number: string) => this.tuning(undefined, number);

  private tuning(channel?: string, number?: string) {
    const { _id = '', wd_id = '' } = this.blaster() ?? {};
    const codesets = [this.codeset()].flatMap((one) => one ?? []);
    const found = switchToChannel(
      channel,
      this.meta,
      this.numbers(),
      _id,
      wd_id,
      codesets,
      this.id ?? '',
      number,
    );
    return found === 'NO CHANNEL' ? undefined : found;
  }
}

const nothing = () => undefined;

/** For a list that nobody reads. */
function unread<Item>(): CloudData<readonly Item[]> {
  const value = signal<readonly Item[] | undefined>([]);
  return { value, status: signal('read'), load: nothing, markChanged: nothing, reset: nothing };
}
