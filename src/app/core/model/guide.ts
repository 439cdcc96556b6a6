/** Channel numbers of a set-top box provider, by the channel's source id. */
export type ProviderMap = Record<string, string | number>;

/** A provider's numbers, its channels by number, and the version of both. */
export type ProviderChannelMap = [
  numbers: ProviderMap,
  channels: Record<string, string>,
  version: { version?: number | undefined },
];

export interface GuideChannel {
  id?: string;
  source1_channel_id?: string;
  /** Under these ids the providers know the channel. */
  source2_channel_id?: string[];
  channelname?: string;
}

/** The programme guide's channels by id. */
export type GuideChannels = Record<string, GuideChannel | undefined>;

/** What the programme guide is made of, in the order in which its screens expect it. */
export type ChannelMeta = [
  languages: { languages?: string[] },
  types: { types?: unknown },
  groups: { channelGroups?: unknown },
  channels: { channels: GuideChannels },
];
