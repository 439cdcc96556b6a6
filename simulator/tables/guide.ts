import type { Provider } from '../world.ts';

const HOUR = 3_600_000;

/** What each type of channel shows, in turn, and how many hours one programme takes. */
const shows: Record<string, { hours: number; names: string[] }> = {
  Movie: { hours: 2, names: ['Paper Boats', 'Monsoon Road', 'The Ninth Key', 'Salt and Silver'] },
  'TV-Series': { hours: 1, names: ['Lantern Street', 'House of Clocks', 'The Ferrymen'] },
  Kids: { hours: 0.5, names: ['Pip the Owl', 'Robot Kitchen', 'Little Rivers'] },
  Music: { hours: 1, names: ['Morning Ragas', 'Hit Parade', 'Unplugged'] },
  News: { hours: 0.5, names: ['Headlines', 'The Debate', 'Business Today', 'World Report'] },
  Sports: { hours: 2, names: ['Cricket Live', 'Football Night', 'Tennis Classics'] },
  Health: { hours: 0.5, names: ['Yoga at Home', 'Ask the Doctor'] },
  Travel: { hours: 1, names: ['Slow Trains', 'Islands', 'Street Food'] },
  Spiritual: { hours: 1, names: ['Evening Prayers', 'Temple Towns'] },
  Astrology: { hours: 0.5, names: ['Your Stars Today', 'The Week Ahead'] },
};

const lineup: Record<string, string[]> = {
  English: ['Reel One:Movie', 'Harbour News:News', 'Arena:Sports', 'Atlas:Travel', 'Acorn:Kids'],
  Hindi: [
    'Chitra:Movie',
    'Rangoli:TV-Series',
    'Samachar Live:News',
    'Sur:Music',
    'Aarogya:Health',
    'Maidan:Sports',
    'Bhakti Sagar:Spiritual',
  ],
  Telugu: ['Vennela:Movie', 'Godavari:TV-Series', 'Varta:News', 'Jyothi:Astrology', 'Raagam:Music'],
  Tamil: ['Thirai:Movie', 'Kaveri:TV-Series', 'Seithi:News', 'Isai:Music', 'Kuzhandai:Kids'],
  Kannada: ['Belli Tere:Movie', 'Tunga:TV-Series', 'Suddi:News'],
};

export const languages = Object.keys(lineup);
export const types = Object.keys(shows);

/** Programmes name a channel by `id`, the providers' number tables by those of `source2_channel_id`. */
export const channels = Object.entries(lineup)
  .flatMap(([language, names]) => names.map((name) => [language, ...name.split(':')] as string[]))
  .map(([language = '', channelname = '', type = ''], at) => ({
    id: String(at + 1),
    source1_channel_id: String(at + 1),
    source2_channel_id: at % 5 === 4 ? [`hd${at + 1}`, `sd${at + 1}`] : [`sd${at + 1}`],
    channelname,
    language,
    type,
  }));
export type Channel = (typeof channels)[0];

/** The programme of a channel in one of the equal slots into which its type divides time. */
function airing({ id, language, type }: Channel, slot: number) {
  const { hours, names } = shows[type]!;
  const at = (slot + Number(id)) % names.length;
  const programid = `${type.toLowerCase()}${at + 1}${language.toLowerCase()}`;
  const isSeries = type === 'TV-Series';
  return {
    _id: `${id}-${slot}`,
    id: `${id}.${slot}`,
    programid: isSeries ? `${programid}.${slot % 20}` : programid,
    channelid: id,
    starttime: slot * hours * HOUR,
    endtime: (slot + 1) * hours * HOUR,
    program: {
      name: isSeries ? `Episode ${(slot % 20) + 1}` : names[at]!,
      ...(isSeries && { mainprogramname: names[at]!, mainprogramid: programid }),
      type,
      language,
      genre: type,
      mainrating: 400 + at * 150,
      releaseyear: 2010 + at,
      summary: `${names[at]} is shown in ${language}.`,
      cast: [{ role: 'Director', realname: 'Mira Sen', people: {} }],
      sources: [{ type: 'trailer', source: `YouTube:${programid}` }],
    },
  };
}
export type Airing = ReturnType<typeof airing>;

/** What a channel shows from a time on, the running programme first. */
export function airings(channel: Channel, from: number, hours = 24) {
  const slotMs = shows[channel.type]!.hours * HOUR;
  const first = Math.floor(from / slotMs);
  return Array.from({ length: (hours * HOUR) / slotMs }, (_, at) => airing(channel, first + at));
}

export function airingOf(upid: string): Airing | undefined {
  const [id, slot] = upid.split('-');
  const channel = channels.find((one) => one.id === id);
  return channel && slot ? airing(channel, Number(slot)) : undefined;
}

const provider = (id: string, name: string, city: string, first: number): Provider => ({
  id,
  name,
  country: 'India',
  city,
  channel_map_version: 1,
  // Each provider leaves out some channels.
  data_channels_map: Object.fromEntries(
    channels.flatMap(({ source2_channel_id: ids }, at) =>
      at % 7 === first % 7 ? [] : ids.map((one) => [one, String(first + at)]),
    ),
  ),
});
export const providers = [
  provider('provider-1', 'Tata Sky', 'Hyderabad', 101),
  provider('provider-2', 'Deccan Cable', 'Hyderabad', 10),
  provider('provider-3', 'Coast Digital', 'Chennai', 502),
];
