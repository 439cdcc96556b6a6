/*
 * Users list, count and mark their notifications here. Every route starts from
 * findOwnNotifications, whose filtered array holds the shared records themselves, so setting
 * `seen` changes the world.
 */
import { Hono } from 'hono';
import { readBody, paginate, refuse } from './request-helpers.ts';
import type { SignedInContext, SignedInEnv } from './request-helpers.ts';

const findOwnNotifications = (c: SignedInContext) =>
  c.var.world.notifications.filter(({ user }) => user === c.var.user._id);

export const notificationRoutes = new Hono<SignedInEnv>()
  .get('/get_all', (c) => {
    // Sorting in place is harmless because filter has already made a new array.
    const newestFirst = findOwnNotifications(c).sort((a, b) => b.display_time - a.display_time);
    return c.json(paginate(c, newestFirst));
  })
  .get('/get_unseen_notif_count', (c) =>
    c.json(findOwnNotifications(c).filter(({ seen }) => !seen).length),
  )
  .get('/mark_all_as_read', (c) => {
    for (const notice of findOwnNotifications(c)) notice.seen = true;
    return c.json({ status: 1 });
  })
  .post('/change_notif_seen', async (c) => {
    const { notifications: ids } = await readBody(c);
    if (!Array.isArray(ids)) refuse(400, 'notifications are needed');
    // A notification already seen stays seen, and ids of other users' notifications have no
    // effect.
    for (const notice of findOwnNotifications(c)) notice.seen ||= ids.includes(notice._id);
    return c.json({ status: 1 });
  });
