import { Hono } from 'hono';
import { bodyOf, refuse } from './call.ts';
import type { Signed } from './call.ts';
import { homeAddress, roomName } from './records.ts';
import { store } from './store.ts';

const cameras = store('cameras', {
  id: 'camera_id',
  needs: { home_id: 'string', name: 'string', accessable_users: 'array' },
  first: (c) => ({ owner: c.var.user._id }),
  show(camera, c) {
    const paired = c.var.world.devices.find(({ _id }) => _id === camera.paired_device);
    return {
      ...camera,
      room_id: roomName(c.var.world, camera.room_id) ?? null,
      // The way into the home from outside leads to the address of one of its devices.
      ...(paired && { paired_device: { _id: paired._id, p_ip: homeAddress } }),
    };
  },
});

export const camera = new Hono<Signed>()
  .get('/', (c) => {
    const seen = cameras.all(c).filter((one) => one.accessable_users.includes(c.var.user._id));
    return c.json(seen.map((one) => cameras.show(one, c)));
  })
  .post('/new', cameras.create)
  .post('/edit', cameras.edit)
  .post('/delete', cameras.remove)
  .post('/toggle_access', async (c) => {
    const { camera_id, users } = await bodyOf(c, 'camera_id');
    const one = cameras.own(c, camera_id);
    if (one.owner !== c.var.user._id) refuse(403, 'Only its owner shares a camera');
    if (!Array.isArray(users)) refuse(400, 'users are needed');
    one.accessable_users = users as string[];
    return c.json({ users });
  });
