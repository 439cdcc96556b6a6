import type { Provider } from '../world.ts';

const HOUR = 3_600_000;

/** What each type of channel shows in turn, and for how many hours at a time. */
const shows: Record<string, [hours: number, ...names: string[]]> = {
  Movie: [2, 'Paper Boats', 'Monsoon Road', 'The Ninth Key', 'Salt and Silver'],
  'TV-Series': [1, 'Lantern Street', 'House of Clocks', 'The Ferrymen'],
  Kids: [0.5, 'Pip the Owl', 'Robot Kitchen', 'Little Rivers'],
  Music: [1, 'Morning Ragas', 'Hit Parade', 'Unplugged'],
  News: [0.5, 'Headlines', 'The Debate', 'Business Today', 'World Report'],
  Sports: [2, 'Cricket Live', 'Football Night', 'Tennis Classics'],
  Health: [0.5, 'Yoga at Home', 'Ask the Doctor'],
  Travel: [1, 'Slow Trains', 'Islands', 'Street Food'],
  Spiritual: [1, 'Evening Prayers', 'Temple Towns'],
  Astrology: [0.5, 'Your Stars Today', 'The Week Ahead'],
};
const lineup: Record<string, string> = {
  English: 'Reel One:Movie,Harbour News:News,Arena:Sports,Atlas:Travel,Acorn:Kids',
  Hindi: 'Chitra:Movie,Rangoli:TV-Series,Samachar:News,Sur:Music,Aarogya:Health,Bhakti:Spiritual',
  Telugu: 'Vennela:Movie,Godavari:TV-Series,Varta:News,Jyothi:Astrology,Raagam:Music',
  Tamil: 'Thirai:Movie,Kaveri:TV-Series,Seithi:News,Isai:Music,Kuzhandai:Kids',
  Kannada: 'Belli Tere:Movie,Tunga:TV-Series,Suddi:News',
};
export const languages = Object.keys(lineup);
export const types = Object.keys(shows);

/** Programmes name a channel by `id`, the providers' number tables by those of `source2_channel_id`. */
export const channels = languages
  .flatMap((language) => lineup[language]!.split(',').map((name) => ({ language, name })))
  .map(({ language, name }, at) => {
    const [channelname = '', type = ''] = name.split(':');
    const id = String(at + 1);
    const source2_channel_id = at % 5 === 4 ? [`hd${id}`, `sd${id}`] : [`sd${id}`];
    return { id, source1_channel_id: id, source2_channel_id, channelname, language, type };
  });
type Channel = (typeof channels)[0];

/** A channel's picture: the first word of its name on a colour of its own. */
export function logoOf(file: string) {
  const word = /^\w*/.exec(file)![0];
  const hue = [...file].reduce((sum, letter) => sum + 37 * letter.charCodeAt(0), 0) % 360;
  return `<svg xmlns="http://www.w3.org/2000/svg" viewBox="0 0 88 88">
    <rect width="88" height="88" fill="hsl(${hue} 45% 27%)"/>
    <text x="44" y="50" font-family="sans-serif" font-weight="800" font-size="${Math.min(22, 110 / word.length)}" text-anchor="middle" fill="#fff">${word}</text>
  </svg>`;
}

/** The programme of a channel in one of the equal slots into which its type divides time. */
function airing({ id, language, type }: Channel, slot: number) {
  const [hours, ...names] = shows[type]!;
  const at = (slot + Number(id)) % names.length;
  const name = names[at]!;
  const show = `${type}${at}${language}`;
  const isSeries = type === 'TV-Series';
  const episode = (slot % 20) + 1;
  return {
    _id: `${id}-${slot}`,
    id: `${id}.${slot}`,
    programid: isSeries ? `${show}.${episode}` : show,
    channelid: id,
    starttime: slot * hours * HOUR,
    endtime: (slot + 1) * hours * HOUR,
    program: {
      name: isSeries ? `Episode ${episode}` : name,
      ...(isSeries && { mainprogramname: name, mainprogramid: show }),
      type,
      language,
      genre: type,
      mainrating: 400 + at * 150,
      releaseyear: 2010 + at,
      summary: `${name} is shown in ${language}.`,
      cast: [{ role: 'Director', realname: 'Mira Sen', people: {} }],
      sources: [{ type: 'trailer', source: `YouTube:${show}` }],
    },
  };
}
export type Airing = ReturnType<typeof airing>;

/** What a channel shows in the day from a time on, the running programme first. */
export function airings(channel: Channel, from: number) {
  const [hours] = shows[channel.type]!;
  const first = Math.floor(from / (hours * HOUR));
  return Array.from({ length: 24 / hours }, (_, at) => airing(channel, first + at));
}

export function airingOf(upid: unknown): Airing | undefined {
  const [id, slot] = String(upid).split('-');
  const channel = channels.find((one) => one.id === id);
  return channel && airing(channel, Number(slot));
}

/** A provider numbers the channels in order and leaves some out. */
const provider = (id: string, name: string, city: string, first: number): Provider => {
  const numbers = channels.flatMap(({ source2_channel_id: ids }, at) =>
    at % 7 === first % 7 ? [] : ids.map((one) => [one, String(first + at)]),
  );
  const data_channels_map = Object.fromEntries(numbers) as Provider['data_channels_map'];
  return { id, name, country: 'India', city, channel_map_version: 1, data_channels_map };
};
const networks = ['Airtel', 'Hathway', 'Metro', 'Sunrise'];
const cities = 'Agra,Bhopal,Delhi,Indore,Jaipur,Kanpur,Lucknow,Mumbai,Nagpur,Pune,Surat'.split(',');
export const providers = [
  provider('provider-1', 'Tata Sky', 'Hyderabad', 101),
  provider('provider-2', 'Deccan Cable', 'Hyderabad', 10),
  provider('provider-3', 'Coast Digital', 'Chennai', 502),
  provider('provider-4', 'Coast Digital', 'Kochi', 20),
  ...networks.flatMap((network, n) =>
    cities.map((city, at) =>
      provider(`provider-${n + 1}${at + 10}`, `${network} ${city}`, city, 100 + at),
    ),
  ),
];
