/*
 * Manages homes, their members and the requests to join them. A home has one prime user in
 * prim_user and further members in other_users, and the handlers change these fields directly in
 * the shared world. Changes to membership made for others need the prime user, whereas quitting
 * and asking to join are open to the person concerned. A join request runs from /request_join,
 * which notifies the prime user, to the POST route for join requests, which answers it once and
 * marks the notifications about it.
 */
import { randomUUID } from 'node:crypto';
import { Hono } from 'hono';
import { newHome } from '../world.ts';
import type { Home, User, World } from '../world.ts';
import { findUser } from './authenticate.ts';
import {
  markNotificationAnswered,
  readBody,
  findRecord,
  requireHomeAsPrimaryUser,
  requireHome,
  refuse,
} from './request-helpers.ts';
import type { SignedInEnv } from './request-helpers.ts';
import { findHomesOf, serializePerson } from './serialize.ts';
import { getHomeIdIn } from './store.ts';

/** A home without its broker password, with the relations listed in `append`. */
function serializeHome(world: World, home: Home, append = '') {
  // Relations are taken out together with the password, so they appear only if requested:
  // "prim_user,wifi_details" adds these two and leaves other_users out.
  const { mqttPassword: _password, prim_user, other_users, wifi_details, ...shown } = home;
  const relations = append.split(',');
  return {
    ...shown,
    ...(relations.includes('wifi_details') && { wifi_details }),
    ...(relations.includes('prim_user') && { prim_user: serializePerson(world, prim_user) }),
    ...(relations.includes('other_users') && {
      other_users: other_users.map((id) => serializePerson(world, id)),
    }),
  };
}

/**
 * Takes both coordinates or neither. The empty object matters to callers that spread or assign it,
 * since an existing location then stays as it is.
 */
const readLocation = ({ lati, longi }: Record<string, unknown>) =>
  typeof lati === 'string' && typeof longi === 'string' ? { lati, longi } : {};

/** Removes a member; their default home becomes another one if necessary. */
function removeMember(world: World, home: Home, user: User) {
  home.other_users = home.other_users.filter((id) => id !== user._id);
  // Comes after the membership is removed, so that the search for a new default sees the homes
  // that are left. The first of them is taken, and a user without any gets an empty string.
  if (user.default_home === home._id) user.default_home = findHomesOf(world, user)[0]?._id ?? '';
}

/**
 * The prime user is not in other_users and gets the 404 as well. Thus /remove_user cannot remove
 * them, and /change_prim_user cannot name them as their own successor.
 */
function requireMember(world: World, home: Home, id: string) {
  return home.other_users.includes(id)
    ? findRecord(world.users, id, 'user')
    : refuse(404, 'Not a member of this home');
}

export const homeRoutes = new Hono<SignedInEnv>()
  .get('/myhomes', (c) => {
    const { world, user } = c.var;
    const { id, only_ids, append } = c.req.query();
    if (id) {
      const home = requireHome(c, id);
      // Only this request for a single home adds the broker password again; the lists below go
      // without it.
      return c.json({ ...serializeHome(world, home, append), mqttPassword: home.mqttPassword });
    }
    const all = findHomesOf(world, user);
    // The query value is a string, so any text in it, even "false", asks for ids alone.
    if (only_ids) return c.json(all.map(({ _id }) => _id));
    return c.json(all.map((home) => serializeHome(world, home, append)));
  })
  .post('/new', async (c) => {
    const { world, user } = c.var;
    const body = await readBody(c, 'display_name');
    const _id = randomUUID();
    const { display_name } = body;
    // The signed-in user becomes the prime user, whatever the body says.
    const home = newHome({ _id, display_name, prim_user: user._id, ...readLocation(body) });
    world.homes.push(home);
    if (body.is_default) user.default_home = _id;
    return c.json({ home: serializeHome(world, home) });
  })
  .post('/myhomes', async (c) => {
    const body = await readBody(c, 'home', 'display_name');
    // Changes the stored home in place, so nothing has to be written back. Without a complete
    // location in the body, the old one is kept.
    const home = Object.assign(requireHome(c, body.home), readLocation(body), {
      display_name: body.display_name,
    });
    return c.json({ home: serializeHome(c.var.world, home) });
  })
  .post('/myhomes/delete', async (c) => {
    const { world, platform } = c.var;
    const home = requireHomeAsPrimaryUser(c, (await readBody(c, 'home')).home);
    // Devices leave through the platform, before the loop below clears the remaining records of
    // this home.
    platform.removeFromHome((device) => device.home === home._id);
    world.homes = world.homes.filter((other) => other !== home);
    // Goes through the world's collections by type, not by name, so a new array is covered too if
    // getHomeIdIn recognises the home in its records. Other values, such as the guide, are
    // skipped.
    for (const [name, list] of Object.entries(world)) {
      if (!Array.isArray(list)) continue;
      const remaining = (list as object[]).filter((record) => getHomeIdIn(record) !== home._id);
      Object.assign(world, { [name]: remaining });
    }
    // Has to follow the removal from world.homes, or a user could be given the deleted home as the
    // new default. It runs for all users because the prime user, who is not in other_users, may
    // have it as default too.
    for (const user of world.users) removeMember(world, home, user);
    return c.json({ deleted: home._id });
  })
  .post('/check_existing', async (c) => {
    const { name } = await readBody(c, 'name');
    // Compares exactly, including case, and only among the user's own homes; other people may use
    // the same name.
    const exists = findHomesOf(c.var.world, c.var.user).some((home) => home.display_name === name);
    return c.json({ exists });
  })
  .get('/quit_home', (c) => {
    const { world, user } = c.var;
    const home = requireHome(c, c.req.query('home_id'));
    // A home needs its prime user, who must first hand the role over through /change_prim_user.
    if (home.prim_user === user._id) refuse(409, 'The prime user cannot quit the home');
    removeMember(world, home, user);
    return c.json({ quit: home._id });
  })
  .post('/add_user_to_home', async (c) => {
    const { world } = c.var;
    const body = await readBody(c, 'home', 'user');
    const home = requireHomeAsPrimaryUser(c, body.home);
    const user =
      findUser(world, body.user) ?? refuse(404, 'There is no user with this email or phone');
    // Keeps other_users free of duplicates and of the prime user.
    if (findHomesOf(world, user).includes(home)) refuse(409, 'Already a member of this home');
    home.other_users.push(user._id);
    return c.json({ user_data: serializePerson(world, user._id) });
  })
  .post('/remove_user', async (c) => {
    const body = await readBody(c, 'home', 'user');
    const home = requireHomeAsPrimaryUser(c, body.home);
    // The membership check is an argument, so it runs first and a refusal leaves the home
    // unchanged.
    removeMember(c.var.world, home, requireMember(c.var.world, home, body.user));
    return c.json({ removed: body.user });
  })
  .post('/change_prim_user', async (c) => {
    const { world, user } = c.var;
    const { home_id, new_user } = await readBody(c, 'home_id', 'new_user');
    const home = requireHomeAsPrimaryUser(c, home_id);
    const { _id } = requireMember(world, home, findUser(world, new_user)?._id ?? '');
    // The two trade places, so nobody leaves the home: with prime user A, members B and C, and C
    // as successor, C becomes prime user and the members are B and A.
    home.other_users = home.other_users.map((id) => (id === _id ? user._id : id));
    home.prim_user = _id;
    return c.json({ prim_user: serializePerson(world, _id) });
  })
  .post('/trigger_away_mode', async (c) => {
    const { home_id, mode } = await readBody(c, 'home_id');
    // Tests the type because false is a valid mode, the one that turns away mode off.
    if (typeof mode !== 'boolean') refuse(400, 'mode is needed');
    return c.json({ away_mode: (requireHome(c, home_id).away_mode = mode) });
  })
  .get('/search_home_for_join', (c) => {
    const { world, user } = c.var;
    const found = findUser(world, c.req.query('searchstr'));
    // An unknown person gives an empty list, not an error. The user's own homes and waiting
    // requests come along, so the caller can tell which of the homes found are already joined or
    // asked for.
    return c.json({
      home_data: found ? findHomesOf(world, found).map((home) => serializeHome(world, home)) : [],
      own_or_joined_home: findHomesOf(world, user).map(({ _id }) => ({ _id })),
      joine_request_data: world.join_requests
        .filter((request) => request.user === user._id && request.status === 'pending')
        .map(({ _id, home }) => ({ _id, home })),
    });
  })
  .post('/request_join', async (c) => {
    const { world, user, platform } = c.var;
    // Looks among all homes, since the person asking is not a member yet.
    const home = findRecord(world.homes, (await readBody(c, 'home')).home, 'home');
    if (findHomesOf(world, user).includes(home)) refuse(409, 'Already a member of this home');
    // Only a pending request blocks a new one; after an answer the user may ask again.
    const hasPendingRequest = world.join_requests.some(
      (request) =>
        request.user === user._id && request.home === home._id && request.status === 'pending',
    );
    if (hasPendingRequest) refuse(409, 'A request is waiting already');
    const request = {
      _id: randomUUID(),
      home: home._id,
      user: user._id,
      status: 'pending',
    } as const;
    world.join_requests.push(request);
    // The request's id in join_home_request links the notification to the request; the answering
    // route finds it by this field.
    platform.notify(home.prim_user, 'JOIN_HOME_REQUEST', {
      superType: 'Homes',
      notif_heading: 'Join request',
      notif_message: `${user.name} asks to join ${home.display_name}`,
      join_home_request: request._id,
    });
    return c.json({ request: request._id });
  })
  .get('/my_home_join_requests', (c) => {
    const { world, user, homes: ownHomes } = c.var;
    const ledHomeIds = ownHomes
      .filter(({ prim_user }) => prim_user === user._id)
      .map(({ _id }) => _id);
    // Answered requests are listed too, with their status. The home's id is wrapped in an object
    // and the user's id replaced by the person's data.
    return c.json(
      world.join_requests
        .filter((request) => ledHomeIds.includes(request.home))
        .map((request) => ({
          ...request,
          home: { _id: request.home },
          user: serializePerson(world, request.user),
        })),
    );
  })
  .post('/my_home_join_requests', async (c) => {
    const { world } = c.var;
    const { req_id, status, notification_id } = await readBody(c, 'req_id', 'status');
    const request = findRecord(world.join_requests, req_id, 'request');
    // The home comes from the stored request, so the prime user of one home cannot answer for
    // another.
    const home = requireHomeAsPrimaryUser(c, request.home);
    if (status !== 'confirm' && status !== 'deleted') refuse(400, 'status is confirm or deleted');
    if (request.status !== 'pending') refuse(409, 'This request was answered already');
    request.status = status;
    // The user may have been added by hand meanwhile.
    if (status === 'confirm' && !home.other_users.includes(request.user))
      home.other_users.push(request.user);
    markNotificationAnswered(c, notification_id);
    // Marks the notifications of this request even if the phone sent no notification_id. Those
    // already marked stay marked.
    for (const notice of world.notifications) {
      notice.action_taken ||= notice.data.join_home_request === req_id;
    }
    return c.json({ status });
  });
