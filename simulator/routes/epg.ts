import { randomUUID } from 'node:crypto';
import { Hono } from 'hono';
import { canBlast } from '../devices/infrared.ts';
import { airingOf, airings, channels, languages, types } from '../tables/guide.ts';
import type { Airing } from '../tables/guide.ts';
import type { Favourite, Provider } from '../world.ts';
import { answered, bodyOf, command, ownDevice, page, refuse } from './call.ts';
import type { Call, Signed } from './call.ts';
import { store } from './store.ts';
import { submit, submitted } from './submissions.ts';

const has = (text: string, search = '') => text.toLowerCase().includes(search.trim().toLowerCase());
const shortly = ({ id, name }: Provider) => ({ id, name });

const providerOf = (c: Call) =>
  c.var.world.guide.providers.find(({ id }) => id === c.req.query('provider_id')) ??
  refuse(404, 'There is no such provider');

/** The user's favourite channels or programmes, by id. */
const favouritesOf = ({ var: { world, user } }: Call, kind: Favourite['kind']) =>
  world.favourites.filter((one) => one.user === user._id && one.kind === kind).map(({ id }) => id);

export const favouriteChannels = (c: Call) =>
  c.json({ fav_channels: Object.fromEntries(favouritesOf(c, 'channel').map((id) => [id, true])) });

export function favour(c: Call, kind: Favourite['kind'], id: string, action: unknown) {
  if (action !== 'add' && action !== 'remove') refuse(400, 'action is add or remove');
  const { world, user } = c.var;
  const isIt = (one: Favourite) => one.user === user._id && one.kind === kind && one.id === id;
  world.favourites = world.favourites.filter((one) => !isIt(one));
  if (action === 'add') world.favourites.push({ user: user._id, kind, id });
  return c.json({ status: 1 });
}

const recordings = store('recordings', {
  id: 'record_id',
  needs: { homeId: 'string', program_id: 'string', starttime: 'string', paired_ud: 'string' },
  first: (c) => ({ user: c.var.user._id }),
});

/** What the user's favourites call a programme: a series by itself, not by its episodes. */
const idOf = ({ programid, program }: Airing) => program.mainprogramid ?? programid;

/** What the chosen channels show from now on, each beginning with the running programme. */
const coming = (c: Call, chosen: (channel: (typeof channels)[0]) => boolean = () => true) =>
  channels.filter(chosen).map((channel) => airings(channel, c.var.platform.clock.now()));

/** The airings that a query asks for. */
function asked(c: Call): Airing[] {
  const { upid, programid, mainprogramid, channelid, queryType, ...query } = c.req.query();
  if (upid) return [airingOf(upid) ?? refuse(404, 'There is no such programme')];
  if (programid) {
    const all = coming(c).flat();
    const exact = all.filter((one) => one.programid === programid);
    return exact.length ? exact : all.filter((one) => idOf(one) === mainprogramid);
  }
  if (channelid) return page(c, coming(c, ({ id }) => id === channelid).flat());
  const wanted = (list = '', value: string) => !list || list.split(',').includes(value);
  const found = coming(
    c,
    ({ type, language }) => wanted(query.programTypes, type) && wanted(query.languages, language),
  );
  const [later, now] = [found.flatMap((list) => list.slice(1)), found.map(([first]) => first!)];
  later.sort((a, b) => a.starttime - b.starttime);
  now.sort((a, b) => b.program.mainrating - a.program.mainrating);
  return page(c, queryType === 'later' ? later : now);
}

export const epg = new Hono<Signed>()
  .get('/get_country', (c) =>
    c.json([...new Set(c.var.world.guide.providers.map(({ country }) => country))]),
  )
  .get('/get_city', (c) => {
    const { providers } = c.var.world.guide;
    const here = providers.filter(({ country }) => country === c.req.query('country'));
    return c.json([...new Set(here.map(({ city }) => city))]);
  })
  .get('/major_providers', (c) => c.json(c.var.world.guide.providers.slice(0, 2).map(shortly)))
  .get('/searchProviders', (c) => {
    const { searchString, city, country } = c.req.query();
    const found = c.var.world.guide.providers.filter(
      (one) => has(one.name, searchString) && has(one.city, city) && has(one.country, country),
    );
    return c.json(page(c, found).map(shortly));
  })
  .get('/provider_channel_map', (c) => c.json(providerOf(c)))
  .get('/provider_channel_map_latest_version', (c) => c.json(providerOf(c)))
  .get('/channelMeta', (c) => {
    const channelVersion = c.var.world.guide.channel_meta_version;
    const tables = { channelLangs: { languages }, channelTypes: { types }, channelGroups: types };
    return c.json({ channels, ...tables, channelVersion });
  })
  .get('/channelMeta_latest_version', ({ var: { world }, json }) =>
    json({ channel_meta_version: world.guide.channel_meta_version }),
  )
  .get('/programs', (c) => c.json(asked(c)))
  .get('/searchProgrammes/', (c) => {
    const hits = coming(c)
      .flat()
      .filter(({ program: { name, mainprogramname = name } }) =>
        has(mainprogramname, c.req.query('searchString')),
      );
    // Each programme comes once, as it is shown next.
    const next = new Map(hits.reverse().map((doc) => [idOf(doc), { doc }]));
    return c.json([...next.values()]);
  })
  .get('/searchChannel', (c) =>
    c.json(channels.filter(({ channelname }) => has(channelname, c.req.query('searchString')))),
  )
  .get('/programs_playing_favch', (c) => {
    const ids = favouritesOf(c, 'channel');
    return c.json(coming(c, ({ id }) => ids.includes(id)).map(([now]) => now));
  })
  .get('/program_fav', (c) => {
    const ids = favouritesOf(c, 'program');
    if (c.req.query('type') === 'basic') return c.json(ids);
    const next = new Map(
      coming(c)
        .flat()
        .reverse()
        .map((one) => [idOf(one), one]),
    );
    return c.json(ids.map((id) => ({ doc: { ...next.get(id), fav_program_id: id } })));
  })
  .post('/program_fav', async (c) => {
    const { program, programid, action } = await bodyOf(c);
    const id = programid ?? (program ? idOf(program as Airing) : refuse(400, 'program is needed'));
    return favour(c, 'program', String(id), action);
  })
  .get('/my_reminders', (c) => {
    const { ir_appliance_id: id } = c.req.query();
    const mine = c.var.world.reminders.filter(({ user }) => user === c.var.user._id);
    const here = mine.filter(({ ir_appliance_id }) => ir_appliance_id === id);
    return c.json(here.map(({ _id, upid }) => ({ _id, upid: airingOf(upid) })));
  })
  .post('/reminder', async (c) => {
    const { world, user, platform } = c.var;
    const { action, notification_id, ...body } = await bodyOf(c, 'programid');
    const airing =
      action === 'add' ? (airingOf(body.upid) ?? refuse(404, 'No such programme')) : null;
    if (airing && airing.starttime < platform.clock.now()) {
      return c.json({ status: 0, message: 'This programme has begun already' });
    }
    // A reminder comes again when the user has typed the channel's number.
    const isIt = (one: { user: string; programid: string }) =>
      one.user === user._id && one.programid === body.programid;
    world.reminders = world.reminders.filter((one) => !isIt(one));
    if (airing) {
      const { _id: upid, starttime } = airing;
      world.reminders.push({ ...body, _id: randomUUID(), user: user._id, upid, starttime });
    }
    answered(c, notification_id);
    return c.json({ status: 1 });
  })
  .post('/watch_now', async (c) => {
    const { device, notification_id } = await bodyOf(c, 'device');
    const blaster = ownDevice(c, device);
    const answer = command(c, blaster, () => canBlast(blaster));
    answered(c, notification_id);
    return answer;
  })
  .get('/record_enabled', (c) => {
    const { program_id, starttime } = c.req.query();
    const mine = c.var.world.recordings.filter(({ user }) => user === c.var.user._id);
    const found = mine.find((one) => one.program_id === program_id && one.starttime === starttime);
    return c.json({ exists: !!found, record_id: found?._id });
  })
  .post('/record', recordings.create)
  .post('/record_cancel', recordings.remove)
  .get('/user_rating', (c) => {
    const rated = submitted(c, 'epg/user_rating');
    return c.json(rated.find(({ programid }) => programid === c.req.query('programid')) ?? null);
  })
  .post('/user_rating', submit);
