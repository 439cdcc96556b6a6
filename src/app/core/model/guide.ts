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
  /** Which programmes it shows, in the channel search's answers. */
  type?: string;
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

/** One airing of a programme; times are instants. */
export interface Airing {
  _id: string;
  /** What the guide's service calls this airing. */
  id?: string | number;
  programid: string;
  mainprogramid?: string;
  channelid: string;
  starttime: number;
  endtime: number;
  program: Programme;
}

/** What a programme is about. An episode belongs to a main programme, whose name is shown first. */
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
  /** 0 to 1000. */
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
  /** Where it can be seen outside: "PROVIDER:ID", of type "full", or else a trailer. */
  sources?: { type?: string; source?: string | null }[] | null;
}

/** One of the kinds into which the guide divides programmes, and how it is called. */
export interface ProgrammeType {
  key: string;
  value: string;
}

/** `status` 1: the user will be reminded; 0: he will not, and `message` says why. */
export interface ReminderReply {
  status?: number;
  message?: string;
}
