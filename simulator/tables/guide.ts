import { channels, languages, perNetwork } from './channels.ts';
import type { Channel } from './channels.ts';
import { lot } from './posters.ts';

const MINUTE = 60_000;
/** How far ahead the guide knows. */
const aheadMs = 5 * 24 * 60 * MINUTE;

/**
 * How long programmes of each type last on average, by how much they may begin late, and their titles:
 * each first word goes with each second one.
 */
const kinds: Record<string, [minutes: number, late: number, firsts: string, seconds: string]> = {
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
export const types = Object.keys(kinds);

/** What channels for everybody show in turn, and how long each lasts. */
const mixture = ['TV-Series', 'News', 'Movie', 'Kids', 'TV-Series', 'Music'];
const mixed = [90, 45] as const;

const people = ['Leela,Tomas,Ines,Mira,Farid,Noa,Ilya,Asmi', 'Varn,Adeyo,Korr,Anandan,Quill,Lind']
  .map((names) => names.split(','))
  .reduce((firsts, lasts) => firsts.flatMap((first) => lasts.map((last) => `${first} ${last}`)));
const genres = 'Drama,Mystery,Comedy,Adventure,Romance,Documentary'.split(',');
const streams =
  'zee5:412,hotstar:77:9,YouTube:debrom412,voot.extra:987,youtube:abc,sunnxt:31,sonyliv:8,erosnow:5';

const pictureAt = (...path: string[]) =>
  `/cloud/images/${path.map((part) => encodeURIComponent(part)).join('/')}`;

/** The pictures that some programmes have, by the fields of their records; all others have the last. */
const pictureSets = [
  [],
  ['thumbnailw780'],
  ['posterw92', 'thumbnailw154', 'thumbnailw92'],
  ['posterw154', 'posterw92', 'poster'],
  ['posterw154', 'posterw92', 'poster', 'thumbnailw92', 'thumbnail'],
];

function picturesOf(type: string, title: string, isLost: boolean) {
  const fields = pictureSets[lot(title, 16)] ?? pictureSets.at(-1)!;
  return Object.fromEntries(
    fields.map((field) => {
      // At times only the first choice leads nowhere.
      const isGone = isLost && (field === 'posterw154' || lot(title, 2) === 0);
      return [field, pictureAt('epg_program', field, isGone ? 'lost' : type, title)];
    }),
  );
}

function castOf(id: string, isLost: boolean) {
  const first = lot(id, people.length);
  return Array.from({ length: 2 + lot(id, 6) }, (_, at) => {
    const realname = people[(first + at * 7) % people.length]!;
    const face = pictureAt('epg_people', isLost ? 'lost' : realname);
    const pictures = [{ postersmall: face, postermedium: face }, { posterlarge: face }, {}];
    return {
      role: at === 1 ? 'Director' : 'cast',
      realname,
      people: pictures[lot(realname, 9)] ?? pictures[0]!,
    };
  });
}

interface About {
  name: string;
  /** A series tells its own name and id beside those of the episode. */
  mainprogramname?: string;
  mainprogramid?: string;
  type: string;
  language: string;
  genre: string;
  mainrating: number;
  [more: string]: unknown;
}
interface Programme {
  id: string;
  isSeries: boolean;
  about: About;
}

/** What there is to know of a programme, drawn by lot from its title. */
function programme(type: string, language: string, title: string): Programme {
  const id = title.toLowerCase().replace(/\W+/g, '-');
  const isStory = types.indexOf(type) < types.indexOf('Music');
  const more = isStory ? 'and What the Ferryman Never Told' : 'Live from the Old Harbour Square';
  const name = lot(id, 12) ? title : `${title} ${more}`;
  // The pictures of some Malayalam programmes have got lost; they are liked least, so that lists end with them.
  const isLost = language === 'Malayalam' && types.indexOf(type) > types.indexOf('News');
  const has = (what: string) => lot(id + what, 4) > 0;
  const stream = streams.split(',')[lot(id, 12)];
  return {
    id,
    isSeries: type === 'TV-Series' || type === 'Kids',
    about: {
      name,
      type,
      language,
      genre: isStory ? genres[lot(id, genres.length)]! : type,
      mainrating: isLost ? 0 : 100 + lot(id, 901),
      ...(has('year') && { releaseyear: 1995 + lot(id, 31) }),
      ...(has('tagline') && { tagline: 'Every window keeps a light, and a secret.' }),
      ...(has('summary') && {
        summary: `${name} follows ${people[lot(id, people.length)]!}, who wakes up in a small hill town where a door that was always dark lights up one night. Shown in ${language}.`,
      }),
      ...(has('wiki') && { wikiname: title.replaceAll(' ', '_') }),
      ...(has('imdb') && { imdbid: `tt${String(9_000_000 + lot(id, 999_999))}` }),
      cast: castOf(id, isLost),
      sources: [
        ...(stream ? [{ type: 'full', source: stream }] : []),
        ...(stream && has('second') ? [{ type: 'full', source: 'zee5:1200' }] : []),
        ...(has('trailer') ? [] : [{ type: 'trailer', source: `YouTube:${id}` }]),
      ],
      ...picturesOf(type, name, isLost),
    },
  };
}

/** Stands where a channel has not yet told which film it will show. */
const unnamed = (language: string): Programme => {
  const about = { name: 'Movie', type: 'Movie', language, genre: 'Movie', mainrating: 0, cast: [] };
  return { id: 'movie', isSeries: false, about };
};

/** The programmes of each type in each language; no title is shown in two. */
const programmes = Object.fromEntries(
  types.map((type) => {
    const [, , firsts, seconds] = kinds[type]!;
    const ofLanguage = (language: string, no: number) => [
      ...firsts.split(',').flatMap((first, a) =>
        seconds
          .split(',')
          .filter((_, b) => (a + b) % languages.length === no)
          .map((second) => programme(type, language, `${first} ${second}`)),
      ),
      ...(type === 'Movie' ? [unnamed(language)] : []),
    ];
    return [type, Object.fromEntries(languages.map((one, no) => [one, ofLanguage(one, no)]))];
  }),
);

/** When a programme begins: time is divided evenly, and each programme begins a little late. */
function startOf({ id, type }: Channel, slot: number) {
  const [minutes, late] = kinds[type] ?? mixed;
  return (slot * minutes + 5 * lot(`${id}.${slot}`, late / 5 + 1)) * MINUTE;
}

/** What a channel shows in one of these slots. Channels of one language rarely show the same at once. */
function airing(channel: Channel, slot: number) {
  const { id, type, language } = channel;
  const no = Number(id);
  const choice =
    programmes[kinds[type] ? type : mixture[(slot + no) % mixture.length]!]![language]!;
  const place = 7 * slot + Math.floor(no / perNetwork) + 4 * (no % perNetwork);
  const { id: show, isSeries, about } = choice[place % choice.length]!;
  const episode = (slot % 20) + 1;
  // For children single episodes have no titles.
  const name = about.type === 'Kids' ? about.name : `Part ${episode}: ${people[episode]!}`;
  const series = { ...about, name, mainprogramname: about.name, mainprogramid: show };
  return {
    _id: `${id}-${slot}`,
    id: `${id}.${slot}`,
    programid: isSeries ? `${show}.${episode}` : show,
    channelid: id,
    starttime: startOf(channel, slot),
    endtime: startOf(channel, slot + 1),
    program: isSeries ? series : about,
  };
}
export type Airing = ReturnType<typeof airing>;

/** The latest answers, since lists are read page by page. */
const plans = new Map<Channel, Airing[]>();

/** What a channel shows in the five days from a time on, the running programme first. */
export function airings(channel: Channel, from: number): Airing[] {
  const [minutes] = kinds[channel.type] ?? mixed;
  const slot = Math.floor(from / minutes / MINUTE);
  const first = startOf(channel, slot) > from ? slot - 1 : slot;
  const known = plans.get(channel);
  if (known?.[0]!._id === `${channel.id}-${first}`) return known;
  const count = Math.ceil(aheadMs / minutes / MINUTE);
  const plan = Array.from({ length: count }, (_, at) => airing(channel, first + at));
  plans.set(channel, plan);
  return plan;
}

export function airingOf(upid: unknown): Airing | undefined {
  const [, id, slot] = /^(\d+)-(\d+)$/.exec(String(upid)) ?? [];
  const channel = channels.find((one) => one.id === id);
  return channel && airing(channel, Number(slot));
}
