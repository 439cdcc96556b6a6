import { signal } from '@angular/core';
import { getChannelThumbnailLink, switchToChannel } from '../../core/utils/channels';
import { blasterOf, RemoteControl } from '../../core/infrared/key-signal';
import { pairedTelevision, televisionsOf } from '../../core/infrared/televisions';
import {
  ChannelMeta,
  GuideChannels,
  Airing,
  Programme,
  ProviderChannelMap,
} from '../../core/model/guide';
import { Codeset, IrAppliance } from '../../core/model/infrared';
import { CloudData } from '../../core/pages/cloud-data';

export interface FavouriteProgramme {
  doc: { programid: string; fav_program_id: string; program: Programme };
}

/** Where a box has from what it knows; what is left out it does not know. */
interface SetTopBoxSources {
  /** The id of its appliance. */
  id: string;
  meta: ChannelMeta;
  /** All infrared appliances of the home. */
  appliances: () => readonly IrAppliance[];
  /** The box's own record among them. */
  appliance: () => IrAppliance | undefined;
  codeset: () => Codeset | undefined;
  providerMap: () => ProviderChannelMap | undefined;
  reminders: CloudData<readonly Airing[]>;
  favourites: CloudData<readonly FavouriteProgramme[]>;
  whenRemoteLoaded: () => Promise<unknown>;
  whenNumbersLoaded: () => Promise<unknown>;
}

const emptyMeta: ChannelMeta = [{}, {}, {}, { channels: {} }];

/**
 * The set-top box that a guide is about, as the home has it now; all screens of the guide share it, and
 * see what changes. Without sources it is nobody's: programmes can be looked at, but not watched.
 */
export class SetTopBox {
  readonly id: string | null;
  readonly channels: GuideChannels;
  readonly languages: readonly string[];
  readonly codeset: () => Codeset | undefined;
  /** The airings of which the user will be reminded. */
  readonly reminders: CloudData<readonly Airing[]>;
  /** The programmes that he likes. */
  readonly favourites: CloudData<readonly FavouriteProgramme[]>;
  /** Over when its remote has come, or cannot be had within a few seconds; a missing one is read anew. */
  readonly whenRemoteLoaded: () => Promise<unknown>;
  /** The same for its provider's numbers. */
  readonly whenNumbersLoaded: () => Promise<unknown>;
  private readonly meta: ChannelMeta;
  private readonly appliances: () => readonly IrAppliance[];
  private readonly appliance: () => IrAppliance | undefined;
  private readonly providerMap: () => ProviderChannelMap | undefined;

  constructor(from: Partial<SetTopBoxSources> = {}) {
    this.id = from.id ?? null;
    this.meta = from.meta ?? emptyMeta;
    this.channels = this.meta[3].channels;
    this.languages = this.meta[0].languages ?? [];
    this.appliances = from.appliances ?? (() => []);
    this.appliance = from.appliance ?? returnUndefined;
    this.codeset = from.codeset ?? returnUndefined;
    this.providerMap = from.providerMap ?? returnUndefined;
    this.reminders = from.reminders ?? emptyCloudData<Airing>();
    this.favourites = from.favourites ?? emptyCloudData<FavouriteProgramme>();
    this.whenRemoteLoaded = from.whenRemoteLoaded ?? (() => Promise.resolve());
    this.whenNumbersLoaded = from.whenNumbersLoaded ?? (() => Promise.resolve());
  }

  name = () => this.appliance()?.name ?? '';
  /** The id of the company that brings its channels. */
  providerId = () => this.appliance()?.stb_provider_id ?? '';
  /** What sends for it: the id of its record, and its own. */
  blaster = () => blasterOf(this.appliance() ?? {});
  televisions = () => televisionsOf(this.appliances());
  /** The television that the box belongs to. */
  pairedTelevision = () => pairedTelevision(this.appliance(), this.appliances());

  /** The provider's numbers, by his own ids of the channels. */
  channelNumbers = () => this.providerMap()?.[0];
  /** His ids of the channels by their numbers. */
  channelIdsByNumber = () => this.providerMap()?.[1] ?? {};

  channelName = (channel: string) => this.channels[channel]?.channelname ?? '';
  logoOf = (channel: string) => getChannelThumbnailLink(this.channelName(channel));

  /** The provider's number of a channel as it is shown; undefined when nobody knows it. */
  numberOf(channel: string): string | undefined {
    const [numbers, sources] = [this.channelNumbers(), this.channels[channel]?.source2_channel_id];
    if (!numbers || !sources) return undefined;
    const source = sources.find((one) => one in numbers);
    if (source === undefined) return sources.length < 2 ? '' : undefined;
    const number = String(numbers[source]);
    return number === 'unknown' ? undefined : number;
  }

  /** Its remote in the hand; nothing before its codeset has come. */
  remoteControl(): RemoteControl | undefined {
    const [blaster, codeset] = [this.blaster(), this.codeset()];
    if (!blaster || !codeset) return undefined;
    const { _id: userdevice, wd_id: device } = blaster;
    return { ir_app: this.id ?? '', device, userdevice, codesetId: codeset._id, codeset };
  }

  /** Over when it is known by what it can be tuned to a channel. */
  whenReady = () => Promise.all([this.whenRemoteLoaded(), this.whenNumbersLoaded()]);

  /** What tunes the box to a channel of the guide; nothing when its number is not known. */
  tuningForChannel = (channel: string) => this.findTuning(channel);
  /** What tunes the box to a number; nothing when its remote cannot dial that. */
  tuningForNumber = (number: string) => this.findTuning(undefined, number);

  private findTuning(channel?: string, number?: string) {
    const { _id = '', wd_id = '' } = this.blaster() ?? {};
    const codesets = [this.codeset()].flatMap((one) => one ?? []);
    const found = switchToChannel(
      channel,
      this.meta,
      this.channelNumbers(),
      _id,
      wd_id,
      codesets,
      this.id ?? '',
      number,
    );
    return found === 'NO CHANNEL' ? undefined : found;
  }
}

const returnUndefined = () => undefined;

/** For a list that nobody reads. */
function emptyCloudData<Item>(): CloudData<readonly Item[]> {
  const value = signal<readonly Item[] | undefined>([]);
  return {
    value,
    status: signal('read'),
    load: returnUndefined,
    markChanged: returnUndefined,
    reset: returnUndefined,
  };
}
