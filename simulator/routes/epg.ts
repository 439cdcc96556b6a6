/*
 * Answers the TV guide's queries and keeps the user's favourites, reminders, recordings and
 * ratings. Programme queries start from one list of upcoming airings per channel, measured from
 * the time in the request, and then flatten, sort or filter these lists. Favourites, reminders and
 * recordings are arrays in the shared world. Reminders and recordings also set a callback on the
 * platform's clock, which looks for its record in the world when it runs. Cancelling therefore
 * means taking the record out of its array; the callback itself stays scheduled and then does
 * nothing.
 */
import { randomUUID } from 'node:crypto';
import { Hono } from 'hono';
import { sendSignals, readCloudSignals } from '../devices/infrared.ts';
import type { Platform } from '../platform.ts';
import { channels, languages, listChannelNumbers } from '../tables/channels.ts';
import type { Channel } from '../tables/channels.ts';
import { findAiring, listAirings, programmeTypes } from '../tables/programmes.ts';
import type { Airing } from '../tables/programmes.ts';
import type { Favourite, StoredRecord, Provider, Reminder } from '../world.ts';
import { markNotificationAnswered, readBody, paginate, refuse } from './request-helpers.ts';
import type { SignedInContext, SignedInEnv } from './request-helpers.ts';
import { sendInfrared } from './deviceevents.ts';
import { createStore } from './store.ts';
import { saveSubmission, findSubmissions } from './submissions.ts';

const maxSearchResults = 50;
/**
 * Every string includes the empty string, so a missing or blank search matches everything.
 * Otherwise case and outer spaces are ignored: " News " finds "Evening news".
 */
const containsText = (text: string, search = '') =>
  text.toLowerCase().includes(search.trim().toLowerCase());
const summarizeProvider = ({ id, name }: Provider) => ({ id, name });

/**
 * Callers can use the result without a check, because an unknown or missing provider_id ends in
 * the 404.
 */
const requireProvider = (c: SignedInContext) =>
  c.var.world.guide.providers.find(({ id }) => id === c.req.query('provider_id')) ??
  refuse(404, 'There is no such provider');

/** Ids of the user's favourite channels or programmes. */
const findFavouriteIds = ({ var: { world, user } }: SignedInContext, kind: Favourite['kind']) =>
  world.favourites.filter((one) => one.user === user._id && one.kind === kind).map(({ id }) => id);

/**
 * The phone gets an object with ids as keys, such as { "12": true }, and an empty object if there
 * are no favourites.
 */
export const sendFavouriteChannels = (c: SignedInContext) =>
  c.json({
    fav_channels: Object.fromEntries(findFavouriteIds(c, 'channel').map((id) => [id, true])),
  });

export function setFavourite(
  c: SignedInContext,
  kind: Favourite['kind'],
  id: string,
  action: unknown,
) {
  // Checked before the world is touched, so a wrong action leaves the favourites as they were.
  if (action !== 'add' && action !== 'remove') refuse(400, 'action is add or remove');
  const { world, user } = c.var;
  const isSame = (one: Favourite) => one.user === user._id && one.kind === kind && one.id === id;
  // Dropping the same entry first makes both actions repeatable: adding twice leaves one
  // favourite, and removing an absent one still answers with status 1.
  world.favourites = world.favourites.filter((one) => !isSame(one));
  if (action === 'add') world.favourites.push({ user: user._id, kind, id });
  return c.json({ status: 1 });
}

const recordings = createStore('recordings', {
  noun: 'recording',
  idField: 'record_id',
  requiredFields: {
    homeId: 'string',
    program_id: 'string',
    starttime: 'string',
    paired_ud: 'string',
  },
  // Ties the recording to its user; /record_enabled compares this field.
  createFields: (c) => ({ user: c.var.user._id }),
});

/** Sends the codes that start and stop a recording at the programme's start and end. */
function scheduleRecording({ clock, world, isConnected }: Platform, recording: StoredRecord) {
  const { starttime, endtime, start_codeset, end_codeset, paired_ud } = recording;
  const sendAt = (time: unknown, keys: unknown) =>
    clock.runAt(new Date(String(time)).getTime(), () => {
      // The blaster is looked up when the time comes, since it may have been removed or
      // disconnected after scheduling. The recording is compared by identity, so the stored object
      // itself must remain in the array; a copy in its place would silence both callbacks.
      const blaster = world.devices.find(({ _id }) => _id === paired_ud);
      if (!blaster || !isConnected(blaster) || !world.recordings.includes(recording)) return;
      // A string passes unchanged, anything else becomes a flat list: [1, 2] stays [1, 2], and a
      // single 7 becomes [7].
      const codes = typeof keys === 'string' ? keys : [keys].flat();
      // The start and end codes take turns in the codes field, so one reader serves both while the
      // other recording fields stay available to it.
      sendSignals(world, blaster, readCloudSignals(world, { ...recording, codes }));
    });
  sendAt(starttime, start_codeset);
  sendAt(endtime, end_codeset);
}

/**
 * Five minutes, in milliseconds as the clock counts them.
 */
const reminderLeadMs = 5 * 60_000;

/** Notifies the user shortly before the programme, or at its start if that is sooner. */
function scheduleReminder(platform: Platform, reminder: Reminder) {
  const { clock, world } = platform;
  const { user, starttime, programname, channelname, device_id, _id } = reminder;
  // For a start at 20:00 the notice is due at 19:55. A reminder made at 19:50 fires then; one made
  // at 19:57 has missed it and fires at 20:00.
  const noticeTime = starttime - reminderLeadMs;
  clock.runAt(noticeTime > clock.now() ? noticeTime : starttime, () => {
    // Tests identity, not equal contents. If the user adds the same reminder again, a new object
    // replaces this one, so the older callback stays silent and just one notification goes out.
    if (!world.reminders.includes(reminder)) return;
    platform.notify(user, 'REMINDER', {
      superType: 'Reminder',
      notif_heading: String(programname),
      notif_message: `${String(programname)} starts on ${String(channelname)}`,
      reminder: { ...reminder, wd_id: device_id },
      epg_reminder_id: _id,
    });
  });
}

/** Favourites contain a series, not its single episodes. */
const getFavouriteId = ({ programid, program }: Airing) => program.mainprogramid ?? programid;

/** The time in the request, which is the phone's; otherwise the simulator's. */
const readTime = (c: SignedInContext) =>
  Number(c.req.query('starttime')) || c.var.platform.clock.now();

/** Current and later programmes of the wanted channels, one list per channel. */
const findUpcoming = (c: SignedInContext, isWanted: (channel: Channel) => boolean = () => true) =>
  channels.filter(isWanted).map((channel) => listAirings(channel, readTime(c)));

/**
 * Sorting is stable, so airings with the same start keep the order of the channel table.
 */
const soonestFirst = (a: Airing, b: Airing) => a.starttime - b.starttime;

/** The next airing of each film or series. */
function findNextAirings(c: SignedInContext) {
  // The airings come in order of their start, so the first one seen for an id is the soonest and
  // later ones are skipped. A map keeps its insertion order, which leaves the values sorted by
  // start as well.
  const next = new Map<string, Airing>();
  for (const one of findUpcoming(c).flat().sort(soonestFirst))
    if (!next.has(getFavouriteId(one))) next.set(getFavouriteId(one), one);
  return next;
}

/** A filter for a comma-separated list; an empty list accepts everything. */
const createListFilter = (list = '') => {
  // Splitting an empty list gives one empty string, not an empty array, hence the separate test of
  // the list below. Entries are compared exactly: "en,fr" accepts "en" and "fr", but "en, fr" does
  // not accept "fr".
  const values = list.split(',');
  return (value: string) => !list || values.includes(value);
};

/** The airings that match the query. */
function findRequestedAirings(c: SignedInContext): Airing[] {
  // The most specific parameter wins: first upid, then programid, then channelid, and the language
  // and type filters apply only if none of these is given.
  const { upid, programid, mainprogramid, channelid, queryType, ...query } = c.req.query();
  // One airing is wrapped in an array so that each branch returns the same shape.
  if (upid) return [findAiring(upid) ?? refuse(404, 'There is no such programme')];
  if (programid) {
    const all = findUpcoming(c).flat().sort(soonestFirst);
    // Airings of this very programme are preferred. If it is not on again, such as an episode that
    // has passed, other airings of its series are offered, provided that the request names the
    // series.
    const exact = all.filter((one) => one.programid === programid);
    return exact.length ? exact : all.filter((one) => getFavouriteId(one) === mainprogramid);
  }
  // A single channel matches, so flattening just unwraps its list.
  if (channelid) return paginate(c, findUpcoming(c, ({ id }) => id === channelid).flat());
  const isOfLanguage = createListFilter(query.languages);
  const isOfType = createListFilter(query.programTypes);
  const now = readTime(c);
  const isLater = queryType === 'later';
  // Without "later", one airing per channel is considered, the first in its list. The comparison
  // with now is evaluated before the one with isLater. At 20:00, an airing from 19:30 gives false
  // and is kept in the current view, while one from 20:30 gives true and is kept only in the later
  // view.
  const found = findUpcoming(c, ({ language }) => isOfLanguage(language))
    .flatMap((plan) => (isLater ? plan : plan.slice(0, 1)))
    .filter(({ program, starttime }) => isOfType(program.type) && starttime > now === isLater);
  const mostPopularFirst = (a: Airing, b: Airing) => b.program.mainrating - a.program.mainrating;
  // Sorting comes before paging; otherwise each page would be sorted by itself and the best or
  // soonest entries could land on a later page.
  return paginate(c, found.sort(isLater ? soonestFirst : mostPopularFirst));
}

export const epgRoutes = new Hono<SignedInEnv>()
  .get('/get_country', (c) =>
    c.json([...new Set(c.var.world.guide.providers.map(({ country }) => country))]),
  )
  .get('/get_city', (c) => {
    const { providers } = c.var.world.guide;
    // Several providers can serve one city, so the cities pass through a set to appear once each.
    const providersInCountry = providers.filter(
      ({ country }) => country === c.req.query('country'),
    );
    return c.json([...new Set(providersInCountry.map(({ city }) => city))]);
  })
  .get('/major_providers', (c) =>
    c.json(c.var.world.guide.providers.slice(0, 2).map(summarizeProvider)),
  )
  .get('/searchProviders', (c) => {
    const { searchString, city, country } = c.req.query();
    // All three conditions must hold, but an absent parameter matches everything, so each one
    // given narrows the result.
    const found = c.var.world.guide.providers.filter(
      (one) =>
        containsText(one.name, searchString) &&
        containsText(one.city, city) &&
        containsText(one.country, country),
    );
    return c.json(paginate(c, found).map(summarizeProvider));
  })
  .get('/provider_channel_map', (c) => {
    const provider = requireProvider(c);
    // The version travels with the map, and the next route returns it alone, so a caller can
    // compare versions before loading the map again.
    const { channel_map_version } = provider;
    return c.json({ channel_map_version, data_channels_map: listChannelNumbers(provider) });
  })
  .get('/provider_channel_map_latest_version', (c) => {
    const { channel_map_version } = requireProvider(c);
    return c.json({ channel_map_version });
  })
  .get('/channelMeta', (c) => {
    const channelVersion = c.var.world.guide.channel_meta_version;
    // Types and groups come from the same table; they differ only in the wrapping of the answer.
    const tables = {
      channelLangs: { languages },
      channelTypes: { types: programmeTypes },
      channelGroups: programmeTypes,
    };
    return c.json({ channels, ...tables, channelVersion });
  })
  .get('/channelMeta_latest_version', ({ var: { world }, json }) =>
    json({ channel_meta_version: world.guide.channel_meta_version }),
  )
  .get('/programs', (c) => c.json(findRequestedAirings(c)))
  .get('/searchProgrammes/', (c) => {
    // A series is searched by its own name, not by the episode's, and appears once, through its
    // next airing. A film without a series name falls back to its programme name.
    const hits = [...findNextAirings(c).values()].filter(({ program: { name, mainprogramname } }) =>
      containsText(mainprogramname ?? name, c.req.query('searchString')),
    );
    // The limit is applied after filtering, and it also bounds the answer to a request without a
    // search string, which matches everything.
    return c.json(hits.slice(0, maxSearchResults).map((doc) => ({ doc })));
  })
  .get('/searchChannel', (c) =>
    c.json(
      channels.filter(({ channelname }) => containsText(channelname, c.req.query('searchString'))),
    ),
  )
  .get('/programs_playing_favch', (c) => {
    const ids = findFavouriteIds(c, 'channel');
    // The first airing of each list is the one shown; the rest of the list is left out.
    return c.json(findUpcoming(c, ({ id }) => ids.includes(id)).map(([now]) => now));
  })
  .get('/program_fav', (c) => {
    const ids = findFavouriteIds(c, 'program');
    if (c.req.query('type') === 'basic') return c.json(ids);
    const next = findNextAirings(c);
    // A favourite without an upcoming airing still appears: spreading undefined adds nothing,
    // which leaves an entry with just fav_program_id.
    return c.json(ids.map((id) => ({ doc: { ...next.get(id), fav_program_id: id } })));
  })
  .post('/program_fav', async (c) => {
    const { program, programid, action } = await readBody(c);
    // A programid is stored as sent. Only a whole programme is reduced to its series, through
    // getFavouriteId.
    const id =
      programid ?? (program ? getFavouriteId(program as Airing) : refuse(400, 'program is needed'));
    return setFavourite(c, 'program', String(id), action);
  })
  .get('/my_reminders', (c) => {
    const { ir_appliance_id: id } = c.req.query();
    const reminders = c.var.world.reminders.filter(
      ({ user, ir_appliance_id }) => user === c.var.user._id && ir_appliance_id === id,
    );
    // In the answer, upid holds the whole airing instead of its id. The lookup relies on reminders
    // being made from an airing that exists, which the add action below ensures.
    const found = reminders.map(({ _id, upid }) => ({ _id, upid: findAiring(upid)! }));
    // Past reminders are hidden here but stay in the world; a programme that is still running is
    // shown.
    return c.json(found.filter(({ upid }) => upid.endtime > c.var.platform.clock.now()));
  })
  .post('/reminder', async (c) => {
    const { world, user, platform } = c.var;
    const { action, notification_id, ...body } = await readBody(c, 'programid');
    // Any action other than "add" leaves this null, and null is what makes the rest of the handler
    // remove a reminder.
    const airing =
      action === 'add' ? (findAiring(body.upid) ?? refuse(404, 'No such programme')) : null;
    // Reported as status 0 in a normal response, not as an error. A programme that starts at this
    // very moment is still accepted.
    if (airing && airing.starttime < platform.clock.now()) {
      return c.json({ status: 0, message: 'This programme has begun already' });
    }
    // Adding identifies a reminder by its airing, removing by its programme.
    const isSame = ({ upid, programid }: Reminder) =>
      airing ? upid === airing._id : programid === body.programid;
    // Runs for both actions: a removal ends here, while an addition first drops its earlier
    // version so that one reminder per airing remains. Reminders of other users pass through
    // untouched.
    world.reminders = world.reminders.filter((one) => one.user !== user._id || !isSame(one));
    if (airing) {
      const { _id: upid, starttime } = airing;
      // The body comes first so that the generated id, the signed-in user and the airing's own
      // start override whatever the request sent. scheduleReminder calculates with this start, so
      // it must be the guide's number.
      const reminder = { ...body, _id: randomUUID(), user: user._id, upid, starttime };
      world.reminders.push(reminder);
      // Must receive the very object that was pushed, because the callback searches for it by
      // identity.
      scheduleReminder(platform, reminder);
    }
    markNotificationAnswered(c, notification_id);
    return c.json({ status: 1 });
  })
  .post('/watch_now', async (c) => {
    const answer = await sendInfrared(c);
    // Comes second so that a refusal thrown while sending leaves the notification unanswered.
    markNotificationAnswered(c, (await readBody(c)).notification_id);
    return answer;
  })
  .get('/record_enabled', (c) => {
    const { program_id, starttime } = c.req.query();
    // The start belongs to the key, so another airing of the same programme counts as not
    // recorded. Both times are strings and must match exactly.
    const found = c.var.world.recordings.find(
      (one) =>
        one.user === c.var.user._id && one.program_id === program_id && one.starttime === starttime,
    );
    return c.json({ exists: !!found, record_id: found?._id });
  })
  .post('/record', async (c) => {
    const answer = await recordings.create(c);
    // The store returns a response, not the record, so the record is taken from the end of the
    // array. This holds as long as creating appends it and nothing else is appended in between.
    scheduleRecording(c.var.platform, c.var.world.recordings.at(-1)!);
    return answer;
  })
  .post('/record_cancel', recordings.remove)
  .get('/user_rating', (c) => {
    const rated = findSubmissions(c, 'epg/user_rating');
    // Answers null for a programme that the user has not rated.
    return c.json(rated.find(({ programid }) => programid === c.req.query('programid')) ?? null);
  })
  .post('/user_rating', saveSubmission);
