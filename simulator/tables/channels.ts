import type { Provider } from '../world.ts';

const networksByLanguage: Record<string, string> = {
  English: 'Reel,Kestrel,Juniper,Harbour',
  Hindi: 'Saffron,Marigold,Tala',
  Telugu: 'Nemalika',
  Tamil: 'Minminika',
  Kannada: 'Navilura',
  Malayalam: 'Thumbiva',
};
export const languages = Object.keys(networksByLanguage);

/** Each network's channels and their types, by the suffix of their name. */
const channelTypes = {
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
/** The number of channels per network; their order is the same in each. */
export const channelsPerNetwork = Object.keys(channelTypes).length;

/** Channels whose name does not start with their network's. */
const specialNames: Record<string, string | undefined> = {
  'Reel 24': 'News Seven',
  'Kestrel Kids': 'Minnow',
  'Juniper Kids': 'Pomelo',
  'Tala Beat': 'Tala Plus',
};

/** Programmes refer to a channel's `id`, providers' number tables to its `source2_channel_id`. */
export const channels = languages
  .flatMap((language) =>
    networksByLanguage[language]!.split(',').flatMap((network) =>
      Object.entries(channelTypes).map(([suffix, type]) => {
        const name = network + suffix;
        return { language, type, channelname: specialNames[name] ?? name };
      }),
    ),
  )
  .map((channel, index) => {
    const id = String(index + 1);
    // Film channels also exist in HD, which providers number separately.
    const source2_channel_id = [
      ...(channel.type === 'Movie' ? [`hd${id}`] : []),
      `${2000 + index}`,
    ];
    return { id, source1_channel_id: id, source2_channel_id, ...channel };
  });
export type Channel = (typeof channels)[0];

/** Test data: a channel without a provider, viewers and logo. */
const orphanChannel = channels.at(-1)!;
orphanChannel.source2_channel_id = [];
export const hasLogo = (name: string) => name !== orphanChannel.channelname;

/** Irregular numbers as real providers send them, one for each channel id; "" means none. */
const irregularNumbers: Record<string, string | undefined> = {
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

/** The provider's channel numbers by `source2_channel_id`; every seventh channel is missing. */
export function listChannelNumbers({ id, first_number }: Provider): Record<string, string> {
  const hasIrregularNumbers = ['provider-1', 'provider-3'].includes(id);
  let next = first_number;
  const numbers = channels.flatMap(({ channelname, source2_channel_id: ids }, index) => {
    const irregular = hasIrregularNumbers ? irregularNumbers[channelname]?.split(',') : undefined;
    return ids.map((one, no) => {
      const number = index % 7 === 6 ? '' : String(next);
      next++;
      return [one, irregular ? (irregular[no] ?? '') : number] as const;
    });
  });
  return Object.fromEntries(numbers.filter(([, number]) => number));
}

const createProvider = (id: string, name: string, city: string, first_number: number): Provider => {
  return { id, name, country: 'India', city, channel_map_version: 1, first_number };
};
const cityProviders = ['Airtel', 'Hathway', 'Metro', 'Sunrise'];
const cities = 'Agra,Bhopal,Delhi,Indore,Jaipur,Kanpur,Lucknow,Mumbai,Nagpur,Pune,Surat'.split(',');
export const providers = [
  createProvider('provider-1', 'Tata Sky', 'Hyderabad', 101),
  createProvider('provider-2', 'Deccan Cable', 'Hyderabad', 10),
  createProvider('provider-3', 'Coast Digital', 'Chennai', 502),
  createProvider('provider-4', 'Coast Digital', 'Kochi', 20),
  ...cityProviders.flatMap((network, n) =>
    cities.map((city, index) =>
      createProvider(`provider-${n + 1}${index + 10}`, `${network} ${city}`, city, 100 + index),
    ),
  ),
];
