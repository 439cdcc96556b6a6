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

/** Where a set-top box gets its data from; all of it is optional. */
interface SetTopBoxSources {
  /** The id of its appliance. */
  id: string;
  meta: ChannelMeta;
  /** All infrared appliances of the home. */
  appliances: () => readonly IrAppliance[];
  /** The set-top box's own record. */
  appliance: () => IrAppliance | undefined;
  codeset: () => Codeset | undefined;
  providerMap: () => ProviderChannelMap | undefined;
  reminders: CloudData<readonly Airing[]>;
  favourites: CloudData<readonly FavouriteProgramme[]>;
  whenRemoteLoaded: () => Promise<unknown>;
  whenReady: () => Promise<unknown>;
}

const emptyMeta: ChannelMeta = [{}, {}, {}, { channels: {} }];

/**
 * The guide's set-top box, shared by all of its pages and modals. Without sources it shows
 * programmes but cannot be tuned.
 */
export class SetTopBox {
  readonly id: string | null;
  readonly channels: GuideChannels;
  readonly languages: readonly string[];
  readonly codeset: () => Codeset | undefined;
  /** Airings that have a reminder. */
  readonly reminders: CloudData<readonly Airing[]>;
  /** The user's favourite programmes. */
  readonly favourites: CloudData<readonly FavouriteProgramme[]>;
  /** Resolves when the remote is loaded, or after a few seconds; retries after a failure. */
  readonly whenRemoteLoaded: () => Promise<unknown>;
  /** Resolves when all that tunes the box to a channel is loaded, or cannot be. */
  readonly whenReady: () => Promise<unknown>;
  private readonly meta: ChannelMeta;
  private readonly appliances: () => readonly IrAppliance[];
  private readonly appliance: () => IrAppliance | undefined;
  private readonly providerMap: () => ProviderChannelMap | undefined;

  constructor(sources: Partial<SetTopBoxSources> = {}) {
    this.id = sources.id ?? null;
    this.meta = sources.meta ?? emptyMeta;
    this.channels = this.meta[3].channels;
    this.languages = this.meta[0].languages ?? [];
    this.appliances = sources.appliances ?? (() => []);
    this.appliance = sources.appliance ?? returnUndefined;
    this.codeset = sources.codeset ?? returnUndefined;
    this.providerMap = sources.providerMap ?? returnUndefined;
    this.reminders = sources.reminders ?? emptyCloudData<Airing>();
    this.favourites = sources.favourites ?? emptyCloudData<FavouriteProgramme>();
    this.whenRemoteLoaded = sources.whenRemoteLoaded ?? (() => Promise.resolve());
    this.whenReady = sources.whenReady ?? (() => Promise.resolve());
  }

  name = () => this.appliance()?.name ?? '';
  /** The id of the TV provider. */
  providerId = () => this.appliance()?.stb_provider_id ?? '';
  blaster = () => blasterOf(this.appliance() ?? {});
  televisions = () => televisionsOf(this.appliances());
  /** The television that the box is connected to. */
  pairedTelevision = () => pairedTelevision(this.appliance(), this.appliances());

  /** Channel numbers by the provider's channel ids. */
  channelNumbers = () => this.providerMap()?.[0];
  /** The provider's channel ids by number. */
  channelIdsByNumber = () => this.providerMap()?.[1] ?? {};

  channelName = (channel: string) => this.channels[channel]?.channelname ?? '';
  logoOf = (channel: string) => getChannelThumbnailLink(this.channelName(channel));

  /** Returns the channel number to show; undefined if it is unknown. */
  numberOf(channel: string): string | undefined {
    const numbers = this.channelNumbers();
    const providerIds = this.channels[channel]?.source2_channel_id;
    if (!numbers || !providerIds) return undefined;
    const id = providerIds.find((providerId) => providerId in numbers);
    if (id === undefined) return providerIds.length < 2 ? '' : undefined;
    const number = String(numbers[id]);
    return number === 'unknown' ? undefined : number;
  }

  /** What the infrared sender needs; undefined until the codeset is loaded. */
  remoteControl(): RemoteControl | undefined {
    const blaster = this.blaster();
    const codeset = this.codeset();
    if (!blaster || !codeset) return undefined;
    const { _id: userdevice, wd_id: device } = blaster;
    return { ir_app: this.id ?? '', device, userdevice, codesetId: codeset._id, codeset };
  }

  /** Returns the signal that tunes to a channel; undefined if its number is unknown. */
  tuningForChannel = (channel: string) => this.findTuning(channel);
  /** Returns the signal that tunes to a number; undefined if the remote cannot send it. */
  tuningForNumber = (number: string) => this.findTuning(undefined, number);

  private findTuning(channel?: string, number?: string) {
    const { _id = '', wd_id = '' } = this.blaster() ?? {};
    const codesets = [this.codeset()].flatMap((codeset) => codeset ?? []);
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

/** For lists that are never loaded. */
function emptyCloudData<Item>(): CloudData<readonly Item[]> {
  const value = signal<readonly Item[] | undefined>([]);
  return {
    value,
    status: signal('loaded'),
    load: returnUndefined,
    markChanged: returnUndefined,
    reset: returnUndefined,
  };
}
