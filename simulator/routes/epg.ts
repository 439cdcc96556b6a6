import { randomUUID } from 'node:crypto';
import { Hono } from 'hono';
import { blast } from '../devices/infrared.ts';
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

const idsOf = (c: Call, kind: Favourite['kind']) =>
  c.var.world.favourites
    .filter((one) => one.user === c.var.user._id && one.kind === kind)
    .map(({ id }) => id);

/** Adds a channel or programme to the user's favourites or takes it away. */
export function favour(
  c: Call,
  kind: Favourite['kind'],
  id: string,
  action: unknown,
) {
  if (action !== 'add' && action !== 'remove') refuse(400, 'action is add or remove');
  const { world, user } = c.var;
  world.favourites = world.favourites.filter(
    (one) => one.user !== user._id || one.kind !== kind || one.id !== id,
  );
  if (action === 'add') world.favourites.push({ user: user._id, kind, id });
  return c.json({ status: 1 });
}

export const favouriteChannels = (c: Call) =>
  c.json({ fav_channels: Object.fromEntries(idsOf(c, 'channel').map((id) => [id, true])) });

const recordings = store('recordings', {
  id: 'record_id',
  needs: { homeId: 'string', program_id: 'string', starttime: 'string', paired_ud: 'string' },
  first: (c) => ({ user: c.var.user._id }),
});

/** What the user's favourites call a programme: a series by itself, not by its episodes. */
const idOf = ({ programid, program }: Airing) => program.mainprogramid ?? programid;

/** All that is shown from now on, channel by channel. */
const coming = (c: Call) =>
  channels.map((channel) => ({ channel, shown: airings(channel, c.var.platform.clock.now()) }));

/** The airings that a query asks for. */
function asked(c: Call): Airing[] {
  const { upid, programid, mainprogramid, channelid, queryType, ...query } = c.req.query();
  if (upid) return [airingOf(upid) ?? refuse(404, 'There is no such programme')];
  const all = coming(c);
  if (programid) {
    const shown = all.flatMap((one) => one.shown);
    const exact = shown.filter((one) => one.programid === programid);
    return exact.length ? exact : shown.filter((one) => idOf(one) === mainprogramid);
  }
  if (channelid) {
    return page(
      c,
      all.flatMap(({ channel, shown }) => (channel.id === channelid ? shown : [])),
    );
  }
  const wanted = (list = '', value: string) => !list || list.split(',').includes(value);
  const chosen = all.filter(
    ({ channel }) =>
      wanted(query['programTypes'], channel.type) && wanted(query['languages'], channel.language),
  );
  const found =
    queryType === 'later'
      ? chosen.flatMap(({ shown }) => shown.slice(1)).sort((a, b) => a.starttime - b.starttime)
      : chosen
          .flatMap(({ shown }) => shown.slice(0, 1))
          .sort((a, b) => b.program.mainrating - a.program.mainrating);
  return page(c, found);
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
      (one) =>
        has(one.name, searchString) &&
        (!city || one.city === city) &&
        (!country || one.country === country),
    );
    return c.json(page(c, found).map(shortly));
  })
  .get('/provider_channel_map', (c) => c.json(providerOf(c)))
  .get('/provider_channel_map_latest_version', (c) =>
    c.json({ channel_map_version: providerOf(c).channel_map_version }),
  )
  .get('/channelMeta', (c) =>
    c.json({
      channels,
      channelLangs: { languages },
      channelTypes: { types },
      channelGroups: types,
      channelVersion: c.var.world.guide.channel_meta_version,
    }),
  )
  .get('/channelMeta_latest_version', (c) =>
    c.json({ channel_meta_version: c.var.world.guide.channel_meta_version }),
  )
  .get('/programs', (c) => c.json(asked(c)))
  .get('/searchProgrammes/', (c) => {
    const hits = coming(c)
      .flatMap(({ shown }) => shown)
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
    const ids = idsOf(c, 'channel');
    return c.json(
      coming(c).flatMap(({ channel, shown }) => (ids.includes(channel.id) ? shown[0]! : [])),
    );
  })
  .get('/program_fav', (c) => {
    const ids = idsOf(c, 'program');
    if (c.req.query('type') === 'basic') return c.json(ids);
    const shown = coming(c).flatMap((one) => one.shown);
    return c.json(
      ids.flatMap((fav_program_id) => {
        const next = shown.find((one) => idOf(one) === fav_program_id);
        return next ? { doc: { ...next, fav_program_id } } : [];
      }),
    );
  })
  .post('/program_fav', async (c) => {
    const { program, programid, action } = await bodyOf(c);
    return favour(c, 'program', String(programid ?? idOf(program as Airing)), action);
  })
  .get('/my_reminders', (c) => {
    const { ir_appliance_id } = c.req.query();
    const mine = c.var.world.reminders.filter(
      (one) => one.user === c.var.user._id && one['ir_appliance_id'] === ir_appliance_id,
    );
    return c.json(mine.map(({ _id, upid }) => ({ _id, upid: airingOf(upid) })));
  })
  .post('/reminder', async (c) => {
    const { world, user, platform } = c.var;
    const { action, notification_id, ...body } = await bodyOf(c, 'programid');
    const airing = airingOf(String(body['upid']));
    if (action === 'add' && !airing) refuse(404, 'There is no such programme');
    if (airing && airing.starttime < platform.clock.now()) {
      return c.json({ status: 0, message: 'This programme has begun already' });
    }
    // A reminder comes again when the user has typed the channel's number.
    world.reminders = world.reminders.filter(
      (one) => one.user !== user._id || one.programid !== body.programid,
    );
    if (airing) {
      const { _id: upid, starttime } = airing;
      world.reminders.push({ ...body, _id: randomUUID(), user: user._id, upid, starttime });
    }
    answered(c, notification_id);
    return c.json({ status: 1 });
  })
  .post('/watch_now', async (c) => {
    const { device, notification_id } = await bodyOf(c, 'device');
    const answer = command(c, ownDevice(c, device), blast);
    answered(c, notification_id);
    return answer;
  })
  .get('/record_enabled', (c) => {
    const { program_id, starttime } = c.req.query();
    const found = c.var.world.recordings.find(
      (one) =>
        one.user === c.var.user._id && one.program_id === program_id && one.starttime === starttime,
    );
    return c.json({ exists: !!found, ...(found && { record_id: found._id }) });
  })
  .post('/record', recordings.create)
  .post('/record_cancel', recordings.remove)
  .get('/user_rating', (c) =>
    c.json(
      submitted(c, 'epg/user_rating').find(
        (one) => 'programid' in one && one.programid === c.req.query('programid'),
      ) ?? null,
    ),
  )
  .post('/user_rating', submit);
