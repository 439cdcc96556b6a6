import { Hono } from 'hono';
import type { Context } from 'hono';
import { bodyOf, refuse } from './call.ts';
import type { Signed } from './call.ts';

const mine = (c: Context<Signed>) =>
  c.var.world.notifications.filter(({ user }) => user === c.var.user._id);

export const notifications = new Hono<Signed>()
  .get('/get_all', (c) => {
    const [offset, limit] = [Number(c.req.query('offset')), Number(c.req.query('limit'))];
    if (!(offset >= 0 && limit > 0)) refuse(400, 'offset and limit are needed');
    const newestFirst = mine(c).sort((a, b) => b.display_time - a.display_time);
    return c.json(newestFirst.slice(offset, offset + limit));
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
