/*
 * Lets signed-in users list, create, edit, delete and share cameras. The common operations come
 * from a store configured here, while listing and sharing add their own rules based on
 * `accessable_users` and `owner`.
 */
import { Hono } from 'hono';
import { readBody, refuse } from './request-helpers.ts';
import type { SignedInEnv } from './request-helpers.ts';
import { publicHomeAddress, findRoomIdAndName } from './serialize.ts';
import { createStore } from './store.ts';

const cameras = createStore('cameras', {
  noun: 'camera',
  idField: 'camera_id',
  requiredFields: { home_id: 'string', name: 'string', accessable_users: 'array' },
  createFields: (c) => ({ owner: c.var.user._id }),
  serialize(camera, c) {
    // If no device matches, the spread below adds nothing and the camera's own `paired_device`
    // value remains.
    const paired = c.var.world.devices.find(({ _id }) => _id === camera.paired_device);
    return {
      ...camera,
      room_id: findRoomIdAndName(c.var.world, camera.room_id) ?? null,
      // From outside, a camera is reached through the public address of a paired device.
      ...(paired && { paired_device: { _id: paired._id, p_ip: publicHomeAddress } }),
    };
  },
});

export const cameraRoutes = new Hono<SignedInEnv>()
  .get('/', (c) => {
    // Visibility depends on `accessable_users` alone; being the owner is not enough.
    const visible = cameras
      .findAll(c)
      .filter((one) => one.accessable_users.includes(c.var.user._id));
    return c.json(visible.map((one) => cameras.serialize(one, c)));
  })
  .post('/new', cameras.create)
  .post('/edit', cameras.edit)
  .post('/delete', cameras.remove)
  .post('/toggle_access', async (c) => {
    const { camera_id, users } = await readBody(c, 'camera_id');
    const one = cameras.requireOwn(c, camera_id);
    if (one.owner !== c.var.user._id) refuse(403, 'Only its owner shares a camera');
    if (!Array.isArray(users)) refuse(400, 'users are needed');
    // The list is replaced, not extended, so leaving out a user withdraws that user's access.
    one.accessable_users = users as string[];
    return c.json({ users });
  });
