/** A provider's channel numbers, by the channels' source ids. */
export type ProviderMap = Record<string, string | number>;

/** A provider's channel numbers, the same by number, and their version. */
export type ProviderChannelMap = [
  numbers: ProviderMap,
  channels: Record<string, string>,
  version: { version?: number | undefined },
];

export interface GuideChannel {
  id?: string;
  /** The kind of programmes that it shows. Only in search results. */
  type?: string;
  source1_channel_id?: string;
  /** Ids of the channel in `ProviderMap`. */
  source2_channel_id?: string[];
  channelname?: string;
}

/** By channel id. */
export type GuideChannels = Record<string, GuideChannel | undefined>;

/** Basic data of the programme guide, in the order that its screens expect. */
export type ChannelMeta = [
  languages: { languages?: string[] },
  types: { types?: unknown },
  groups: { channelGroups?: unknown },
  channels: { channels: GuideChannels },
];

/** A programme on a channel at a certain time, in milliseconds. */
export interface Airing {
  _id: string;
  /** Id of the airing in the guide's service. */
  id?: string | number;
  programid: string;
  mainprogramid?: string;
  channelid: string;
  starttime: number;
  endtime: number;
  program: Programme;
}

/** The content of a broadcast. Episodes also have the name and id of their series. */
export interface Programme {
  name?: string;
  mainprogramname?: string;
  mainprogramid?: string;
  type?: string;
  language?: string;
  genre?: string;
  posterw154?: string;
  posterw92?: string;
  poster?: string;
  thumbnailw92?: string;
  thumbnailw154?: string;
  thumbnail?: string;
  thumbnailw780?: string;
  /** From 0 to 1000. */
  mainrating?: number;
  releaseyear?: number | string;
  tagline?: string;
  summary?: string;
  wikiname?: string;
  imdbid?: string;
  cast?:
    | {
        role?: string;
        realname?: string;
        people?: { postersmall?: string; postermedium?: string; posterlarge?: string } | null;
      }[]
    | null;
  /**
   * Where to watch it online, as "PROVIDER:ID". Sources of types other than "full" are trailers.
   */
  sources?: { type?: string; source?: string | null }[] | null;
}

/** A category of programmes and its name. */
export interface ProgrammeType {
  key: string;
  value: string;
}

/** `status` 1: the reminder was set; 0: it was refused, with the reason in `message`. */
export interface ReminderReply {
  status?: number;
  message?: string;
}
