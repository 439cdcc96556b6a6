/*
 * Computes a TV guide instead of storing one. While the module loads, title parts are combined
 * into programmes by type and language; later a channel and a slot number select one of these and
 * give it a start and an end. Variety comes from hashing titles and ids, not from random numbers.
 * Listing a channel and looking up a single airing both go through createAiring, so an airing's
 * `_id` is enough to build it again. The one state that changes after loading is the cache of
 * lists per channel.
 */
import { channels, languages, channelsPerNetwork } from './channels.ts';
import type { Channel } from './channels.ts';
import { hashToIndex } from './pictures.ts';

const MINUTE = 60_000;
/** How far the guide reaches into the future. */
const guideLengthMs = 5 * 24 * 60 * MINUTE;

/**
 * Per type: average length, maximum delay of the start, and titles, combined from a first and a
 * second part.
 */
const titlesByType: Record<
  string,
  [minutes: number, late: number, firsts: string, seconds: string]
> = {
  Movie: [
    ...([120, 45] as const),
    'Monsoon,Paper,The Brass,Midnight,The Borrowed,Silver,Winter,The Hidden,The Last,Moonlit,Cardboard,The Quiet',
    'Road,Boats,Door,Letters,Lighthouse,Station,River,Piano,Umbrella,Kites,Orchard,Map',
  ],
  'TV-Series': [
    ...([60, 15] as const),
    'Lantern,Harbour,Mango,Clockwork,Moonlight,Cardamom,Marigold,Corner',
    'Street,House,Sisters,Court,Junction,Gardens,Hotel,Lane',
  ],
  Kids: [
    ...([30, 10] as const),
    'Olla the,Pip the,Captain,Professor,Mimi the,Tuk-Tuk the',
    'Owl,Snail,Otter,Robot,Elephant,Goldfish,Squirrel,Moose',
  ],
  Music: [
    ...([60, 20] as const),
    'Dusk,Morning,Rooftop,Rainy Day,Studio,Festival',
    'Raga,Sessions,Beats,Countdown,Jukebox,Strings',
  ],
  News: [
    ...([30, 5] as const),
    'Evening,Morning,City,Market,World,Weekend',
    'Desk,Report,Minute,Headlines,Quiz,Debate',
  ],
  Sports: [
    ...([120, 30] as const),
    'Cricket,Football,Kabaddi,Tennis,Hockey,Badminton',
    'Night,Live,Classics,Weekly,Final,Stories',
  ],
  Health: [
    ...([30, 10] as const),
    'Yoga,Kitchen,Heart,Family,Sleep,Breath',
    'at Home,Clinic,Talk,in Ten Minutes,Basics,Answers',
  ],
  Travel: [
    ...([60, 15] as const),
    'Slow,Island,Mountain,Night,River,Spice',
    'Trains,Roads,Markets,Ferries,Kitchens,Villages',
  ],
  Spiritual: [
    ...([60, 15] as const),
    'Morning,Evening,Temple,Pilgrim,Silent,Village',
    'Prayers,Bells,Paths,Lamps,Songs,Stories',
  ],
  Astrology: [
    ...([30, 10] as const),
    'Your Stars,The Moon,Planets,Numbers,Sun Signs,The Week',
    'Today,Tonight,and You,at Home,Explained,Ahead',
  ],
};
/**
 * The order of the keys carries meaning, because createProgramme compares positions: types before
 * Music count as stories, and those after News can lose their pictures. A type inserted elsewhere
 * changes these groups.
 */
export const programmeTypes = Object.keys(titlesByType);

/** The types that general channels show in turn, and the length and delay of each programme. */
const mixedTypes = ['TV-Series', 'News', 'Movie', 'Kids', 'TV-Series', 'Music'];
/**
 * Such a channel has 90-minute slots for whatever it shows, so a film and a news programme take
 * equally long there.
 */
const mixedLength = [90, 45] as const;

/**
 * The two lists multiply to 48 names, grouped by first name: indexes 0 to 5 are all Leela, and 6
 * is Tomas Varn.
 */
const personNames = [
  'Leela,Tomas,Ines,Mira,Farid,Noa,Ilya,Asmi',
  'Varn,Adeyo,Korr,Anandan,Quill,Lind',
]
  .map((names) => names.split(','))
  .reduce((firsts, lasts) => firsts.flatMap((first) => lasts.map((last) => `${first} ${last}`)));
const genres = 'Drama,Mystery,Comedy,Adventure,Romance,Documentary'.split(',');
const streamSources =
  'zee5:412,hotstar:77:9,YouTube:debrom412,voot.extra:987,youtube:abc,sunnxt:31,sonyliv:8,erosnow:5';

/**
 * Encodes each part by itself, so that a space or slash in a title cannot break the path or add a
 * level to it.
 */
const getPictureUrl = (...path: string[]) =>
  `/cloud/images/${path.map((part) => encodeURIComponent(part)).join('/')}`;

/** The picture fields that programmes have; most have the last set. */
const pictureSets = [
  [],
  ['thumbnailw780'],
  ['posterw92', 'thumbnailw154', 'thumbnailw92'],
  ['posterw154', 'posterw92', 'poster'],
  ['posterw154', 'posterw92', 'poster', 'thumbnailw92', 'thumbnail'],
];

function createPictures(type: string, title: string, isMissing: boolean) {
  // Indexes 0 to 4 pick a set and 5 to 15 fall back to the last. The empty set is not nullish, so
  // it stays and yields no picture fields.
  const fields = pictureSets[hashToIndex(title, 16)] ?? pictureSets.at(-1)!;
  return Object.fromEntries(
    fields.map((field) => {
      // Sometimes only the preferred picture is missing.
      const isBroken = isMissing && (field === 'posterw154' || hashToIndex(title, 2) === 0);
      return [field, getPictureUrl('epg_program', field, isBroken ? 'lost' : type, title)];
    }),
  );
}

/**
 * Gives two to seven people. As there are at least two, the one at index 1 is present and a cast
 * has its director.
 */
function createCast(id: string, isMissing: boolean) {
  const first = hashToIndex(id, personNames.length);
  return Array.from({ length: 2 + hashToIndex(id, 6) }, (_, index) => {
    // 7 and 48 share no factor, so nobody appears twice in a cast. From 45 the indexes go on to 4
    // and 11.
    const realname = personNames[(first + index * 7) % personNames.length]!;
    const face = getPictureUrl('epg_people', isMissing ? 'lost' : realname);
    // Indexes 1 and 2 of nine select a large picture alone or none; the others use the first
    // entry. The choice hangs on the name, so a person has the same fields in different casts.
    const pictures = [{ postersmall: face, postermedium: face }, { posterlarge: face }, {}];
    return {
      role: index === 1 ? 'Director' : 'cast',
      realname,
      people: pictures[hashToIndex(realname, 9)] ?? pictures[0]!,
    };
  });
}

interface ProgrammeDetails {
  name: string;
  /** Set for episodes, whose `name` is that of the episode. */
  mainprogramname?: string;
  mainprogramid?: string;
  type: string;
  language: string;
  genre: string;
  /**
   * From 100 to 1000, or 0 for programmes with missing pictures and for unnamed films.
   */
  mainrating: number;
  [more: string]: unknown;
}
interface Programme {
  id: string;
  isSeries: boolean;
  details: ProgrammeDetails;
}

/** Creates a programme whose details depend on its title alone. */
function createProgramme(type: string, language: string, title: string): Programme {
  // "Tuk-Tuk the Robot" becomes "tuk-tuk-the-robot". It is made from the short title, so a
  // lengthened name leaves it unchanged.
  const id = title.toLowerCase().replace(/\W+/g, '-');
  const isStory = programmeTypes.indexOf(type) < programmeTypes.indexOf('Music');
  const more = isStory ? 'and What the Ferryman Never Told' : 'Live from the Old Harbour Square';
  // Index 0 of twelve gets the long name, which gives lists some titles that need much room.
  const name = hashToIndex(id, 12) ? title : `${title} ${more}`;
  // Some Malayalam programmes have broken picture links and the lowest rating, so that they end the
  // lists.
  const arePicturesMissing =
    language === 'Malayalam' && programmeTypes.indexOf(type) > programmeTypes.indexOf('News');
  // The detail's name is part of the hashed text, so that details come and go separately. Three of
  // four indexes say yes; the trailer below uses the result the other way round and is the rarer
  // case.
  const hasDetail = (detail: string) => hashToIndex(id + detail, 4) > 0;
  // There are eight sources for twelve indexes, so 8 to 11 give undefined and the programme has no
  // full stream, not even the second one.
  const stream = streamSources.split(',')[hashToIndex(id, 12)];
  return {
    id,
    isSeries: type === 'TV-Series' || type === 'Kids',
    details: {
      name,
      type,
      language,
      genre: isStory ? genres[hashToIndex(id, genres.length)]! : type,
      mainrating: arePicturesMissing ? 0 : 100 + hashToIndex(id, 901),
      ...(hasDetail('year') && { releaseyear: 1995 + hashToIndex(id, 31) }),
      ...(hasDetail('tagline') && { tagline: 'Every window keeps a light, and a secret.' }),
      ...(hasDetail('summary') && {
        summary: `${name} follows ${personNames[hashToIndex(id, personNames.length)]!}, who wakes up in a small hill town where a door that was always dark lights up one night. Shown in ${language}.`,
      }),
      ...(hasDetail('wiki') && { wikiname: title.replaceAll(' ', '_') }),
      ...(hasDetail('imdb') && { imdbid: `tt${String(9_000_000 + hashToIndex(id, 999_999))}` }),
      cast: createCast(id, arePicturesMissing),
      sources: [
        ...(stream ? [{ type: 'full', source: stream }] : []),
        ...(stream && hasDetail('second') ? [{ type: 'full', source: 'zee5:1200' }] : []),
        ...(hasDetail('trailer') ? [] : [{ type: 'trailer', source: `YouTube:${id}` }]),
      ],
      ...createPictures(type, name, arePicturesMissing),
    },
  };
}

/** A placeholder for a film that the channel has not announced yet. */
const createUnnamedFilm = (language: string): Programme => {
  const details = {
    name: 'Movie',
    type: 'Movie',
    language,
    genre: 'Movie',
    mainrating: 0,
    cast: [],
  };
  return { id: 'movie', isSeries: false, details };
};

/** Programmes by type and language; no title appears in two languages. */
const programmesByType = Object.fromEntries(
  programmeTypes.map((type) => {
    const [, , firsts, seconds] = titlesByType[type]!;
    // Each pair of title parts belongs to the language whose position equals (a + b) modulo the
    // number of languages; with four languages, a = 3 and b = 2 go to position 1. The sums must
    // reach each position, or a language would have an empty list from which createAiring cannot
    // choose.
    const ofLanguage = (language: string, no: number) => [
      ...firsts.split(',').flatMap((first, a) =>
        seconds
          .split(',')
          .filter((_, b) => (a + b) % languages.length === no)
          .map((second) => createProgramme(type, language, `${first} ${second}`)),
      ),
      ...(type === 'Movie' ? [createUnnamedFilm(language)] : []),
    ];
    return [type, Object.fromEntries(languages.map((one, no) => [one, ofLanguage(one, no)]))];
  }),
);

/** Slots have equal lengths; each programme starts up to the type's maximum delay late. */
function getStartTime({ id, type }: Channel, slot: number) {
  const [minutes, maxDelay] = titlesByType[type] ?? mixedLength;
  // Delays are steps of five minutes: a maximum of 45 gives ten choices, 0 to 45. The maximum has
  // to stay below the slot length, so that starts keep their order.
  return (slot * minutes + 5 * hashToIndex(`${id}.${slot}`, maxDelay / 5 + 1)) * MINUTE;
}

/** The programme in a slot. Channels of one language rarely show the same at the same time. */
function createAiring(channel: Channel, slot: number) {
  const { id, type, language } = channel;
  const channelNo = Number(id);
  // For a channel type without titles, neighbouring channels are one step apart in the cycle: slot
  // 10 on channel 3 gives 13 % 6 = 1, News.
  const choice =
    programmesByType[
      titlesByType[type] ? type : mixedTypes[(slot + channelNo) % mixedTypes.length]!
    ]![language]!;
  const index =
    7 * slot + Math.floor(channelNo / channelsPerNetwork) + 4 * (channelNo % channelsPerNetwork);
  const { id: programmeId, isSeries, details } = choice[index % choice.length]!;
  // Runs from 1 to 20 and then starts again; slot 25 is episode 6, "Part 6: Tomas Varn".
  const episode = (slot % 20) + 1;
  // Episodes of children's series have no titles.
  const name = details.type === 'Kids' ? details.name : `Part ${episode}: ${personNames[episode]!}`;
  // A copy, because `details` is shared by all airings of the programme. Airings that are not
  // episodes carry the shared object itself, so it must not be changed.
  const series = { ...details, name, mainprogramname: details.name, mainprogramid: programmeId };
  // The end is computed as the next slot's start, delay included, which leaves no gaps or overlaps
  // between airings.
  return {
    _id: `${id}-${slot}`,
    id: `${id}.${slot}`,
    programid: isSeries ? `${programmeId}.${episode}` : programmeId,
    channelid: id,
    starttime: getStartTime(channel, slot),
    endtime: getStartTime(channel, slot + 1),
    program: isSeries ? series : details,
  };
}
export type Airing = ReturnType<typeof createAiring>;

/** The latest result per channel, because clients read lists page by page. */
const airingsCache = new Map<Channel, Airing[]>();

/** A channel's programmes for five days, starting with the current one. */
export function listAirings(channel: Channel, from: number): Airing[] {
  const [minutes] = titlesByType[channel.type] ?? mixedLength;
  const slot = Math.floor(from / minutes / MINUTE);
  // A delayed slot may not have begun yet. For films at minute 1210, slot 10 with a delay of 25
  // starts at 1225, so slot 9 is still running.
  const first = getStartTime(channel, slot) > from ? slot - 1 : slot;
  const cached = airingsCache.get(channel);
  // The list stays valid until its first airing ends. Callers receive the cached array itself, and
  // the map finds it by the channel object, not by its id.
  if (cached?.[0]!._id === `${channel.id}-${first}`) return cached;
  // Five days are 7200 minutes: 60 films, or 80 slots on a mixed channel.
  const count = Math.ceil(guideLengthMs / minutes / MINUTE);
  const created = Array.from({ length: count }, (_, index) => createAiring(channel, first + index));
  airingsCache.set(channel, created);
  return created;
}

/**
 * Takes an airing's `_id`, such as "12-340" for slot 340 of channel 12. Other input leaves `id`
 * undefined, so no channel matches and the result is undefined. The slot may lie outside the five
 * days of the guide.
 */
export function findAiring(upid: unknown): Airing | undefined {
  const [, id, slot] = /^(\d+)-(\d+)$/.exec(String(upid)) ?? [];
  const channel = channels.find((one) => one.id === id);
  return channel && createAiring(channel, Number(slot));
}
