/*
 * Rooms are listed, created, renamed, deleted and marked as away here. Access follows from the
 * home: requireHome and requireRoom throw unless the caller may use it, and changes go straight
 * into the shared world.
 */
import { randomUUID } from 'node:crypto';
import { Hono } from 'hono';
import { readBody, requireHome, requireRoom } from './request-helpers.ts';
import type { SignedInEnv } from './request-helpers.ts';
import { summarizeRooms } from './serialize.ts';

export const roomRoutes = new Hono<SignedInEnv>()
  .get('/allmyrooms', (c) =>
    c.json(
      c.var.homes.map(({ _id, display_name }) => ({
        home_id: _id,
        name: display_name,
        rooms: c.var.world.rooms.filter((room) => room.home === _id),
      })),
    ),
  )
  .get('/myrooms', (c) => {
    const home = requireHome(c, c.req.query('home'));
    return c.json({ rooms: c.var.world.rooms.filter((room) => room.home === home._id) });
  })
  .get('/home_rooms', (c) =>
    c.json([summarizeRooms(c.var.platform, requireHome(c, c.req.query('home')))]),
  )
  .post('/new', async (c) => {
    const { name, room_type, ...body } = await readBody(c, 'name', 'room_type', 'home');
    const home = requireHome(c, body.home);
    const room = {
      _id: randomUUID(),
      home: home._id,
      name,
      room_type,
      room_index: c.var.world.rooms.filter((other) => other.home === home._id).length,
      is_away: false,
    };
    // room_index was counted before this push, so the first room of a home gets 0 and a fourth
    // gets 3.
    c.var.world.rooms.push(room);
    return c.json({ room });
  })
  .post('/myroom', async (c) => {
    const { name, room_type, ...body } = await readBody(c, 'room', 'name', 'room_type');
    // Object.assign changes the stored room itself and returns it, so the answer shows the saved
    // state.
    return c.json({ room: Object.assign(requireRoom(c, body.room), { name, room_type }) });
  })
  .post('/myroom/delete', async (c) => {
    const { world, platform } = c.var;
    const room = requireRoom(c, (await readBody(c, 'room')).room);
    world.rooms = world.rooms.filter((other) => other !== room);
    // Deleting a room also takes its devices out of the home, not just out of the room.
    platform.removeFromHome((device) => device.room === room._id);
    return c.json({ deleted: room._id });
  })
  .post('/set_away', async (c) => {
    const { room_id, is_away } = await readBody(c, 'room_id');
    // A type check, since false is a valid value and readBody's required fields must be text.
    if (typeof is_away !== 'boolean') return c.json({ message: 'is_away is needed' }, 400);
    requireRoom(c, room_id).is_away = is_away;
    return c.json({ is_away });
  });
