import { Hono } from 'hono';
import { bodyOf, page, refuse } from './call.ts';
import type { Call, Signed } from './call.ts';

const mine = (c: Call) => c.var.world.notifications.filter(({ user }) => user === c.var.user._id);

export const notifications = new Hono<Signed>()
  .get('/get_all', (c) => {
    const newestFirst = mine(c).sort((a, b) => b.display_time - a.display_time);
    return c.json(page(c, newestFirst));
  })
  .get('/get_unseen_notif_count', (c) => c.json(mine(c).filter(({ seen }) => !seen).length))
  .get('/mark_all_as_read', (c) => {
    for (const notice of mine(c)) notice.seen = true;
    return c.json({ status: 1 });
  })
  .post('/change_notif_seen', async (c) => {
    const { notifications: ids } = await bodyOf(c);
    if (!Array.isArray(ids)) refuse(400, 'notifications are needed');
    for (const notice of mine(c)) notice.seen ||= ids.includes(notice._id);
    return c.json({ status: 1 });
  });
