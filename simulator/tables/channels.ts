import type { Provider } from '../world.ts';

const networks: Record<string, string> = {
  English: 'Reel,Kestrel,Juniper,Harbour',
  Hindi: 'Saffron,Marigold,Tala',
  Telugu: 'Nemalika',
  Tamil: 'Minminika',
  Kannada: 'Navilura',
  Malayalam: 'Thumbiva',
};
export const languages = Object.keys(networks);

/** The channels that each network has, by what follows its name. */
const family = {
  ' One': 'Movie',
  ' Two': 'Movie',
  ' International Classics': 'Movie',
  ' 24': 'News',
  '': 'Entertainment',
  ' Home & Family': 'TV-Series',
  ' Kids': 'Kids',
  ' Beat': 'Music',
  ' Arena': 'Sports',
  ' Vital': 'Health',
  ' Roads': 'Travel',
  ' Grace': 'Spiritual',
  ' Stars': 'Astrology',
};
/** How many channels each network has, always in the same order. */
export const perNetwork = Object.keys(family).length;

/** Some channels go by a name of their own. */
const ownNames: Record<string, string | undefined> = {
  'Reel 24': 'News Seven',
  'Kestrel Kids': 'Minnow',
  'Juniper Kids': 'Pomelo',
  'Tala Beat': 'Tala Plus',
};

/** Programmes name a channel by `id`, the providers' number tables by those of `source2_channel_id`. */
export const channels = languages
  .flatMap((language) =>
    networks[language]!.split(',').flatMap((network) =>
      Object.entries(family).map(([suffix, type]) => {
        const name = network + suffix;
        return { language, type, channelname: ownNames[name] ?? name };
      }),
    ),
  )
  .map((channel, at) => {
    const id = String(at + 1);
    // Films also come in high definition, which providers know as a channel of its own.
    const source2_channel_id = [...(channel.type === 'Movie' ? [`hd${id}`] : []), `${2000 + at}`];
    return { id, source1_channel_id: id, source2_channel_id, ...channel };
  });
export type Channel = (typeof channels)[0];

/** A channel that no provider carries, that nobody watches, and whose logo has got lost. */
const forgotten = channels.at(-1)!;
forgotten.source2_channel_id = [];
export const hasLogo = (name: string) => name !== forgotten.channelname;

/** Numbers as providers hand them out at times, for each id of a channel in turn; "" is none. */
const oddNumbers: Record<string, string | undefined> = {
  'Kestrel One': '',
  'Kestrel Two': 'unknown',
  'Kestrel International Classics': 'unknown,215',
  'Juniper One': ',214',
  'Juniper Two': '330,330',
  'Harbour One': '7',
  'Harbour Two': '07',
  'Harbour International Classics': '7A',
  'Harbour Beat': '9999999999',
};

/** The provider's numbers by map channel id: the channels in order, some of them left out. */
export function numbersOf({ id, first_number }: Provider): Record<string, string> {
  const isOdd = ['provider-1', 'provider-3'].includes(id);
  let next = first_number;
  const numbers = channels.flatMap(({ channelname, source2_channel_id: ids }, at) => {
    const odd = isOdd ? oddNumbers[channelname]?.split(',') : undefined;
    return ids.map((one, no) => {
      const number = at % 7 === 6 ? '' : String(next);
      next++;
      return [one, odd ? (odd[no] ?? '') : number] as const;
    });
  });
  return Object.fromEntries(numbers.filter(([, number]) => number));
}

const provider = (id: string, name: string, city: string, first_number: number): Provider => {
  return { id, name, country: 'India', city, channel_map_version: 1, first_number };
};
const others = ['Airtel', 'Hathway', 'Metro', 'Sunrise'];
const cities = 'Agra,Bhopal,Delhi,Indore,Jaipur,Kanpur,Lucknow,Mumbai,Nagpur,Pune,Surat'.split(',');
export const providers = [
  provider('provider-1', 'Tata Sky', 'Hyderabad', 101),
  provider('provider-2', 'Deccan Cable', 'Hyderabad', 10),
  provider('provider-3', 'Coast Digital', 'Chennai', 502),
  provider('provider-4', 'Coast Digital', 'Kochi', 20),
  ...others.flatMap((network, n) =>
    cities.map((city, at) =>
      provider(`provider-${n + 1}${at + 10}`, `${network} ${city}`, city, 100 + at),
    ),
  ),
];
