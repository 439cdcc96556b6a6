/*
 * Lets the signed-in user read and change their own account: profile, password, Google link,
 * favourite channels and notification settings. No route takes a user id; they work on the user in
 * the request's context and change that record in place. Input is checked before anything is
 * written.
 */
import { Hono } from 'hono';
import { notificationTypes } from '../tables/support.ts';
import { changePassword } from './authenticate.ts';
import { readBody, refuse } from './request-helpers.ts';
import type { SignedInEnv } from './request-helpers.ts';
import { setFavourite, sendFavouriteChannels } from './epg.ts';
import { serializeAccount, findHomesOf } from './serialize.ts';

export const userRoutes = new Hono<SignedInEnv>()
  .get('/me', (c) => c.json(serializeAccount(c.var.world, c.var.user)))
  .put('/me', async (c) => {
    const { world, user } = c.var;
    // Only these fields can be changed here. Others in the body, such as a password, are ignored.
    const { name, phone, default_home, default_appliances } = await readBody(c);
    if (
      default_home !== undefined &&
      !findHomesOf(world, user).some(({ _id }) => _id === default_home)
    ) {
      refuse(403, 'Not a home of yours');
    }
    if (name !== undefined && !String(name).trim()) refuse(400, 'name is needed');
    // A field that was not sent keeps its value, while null overwrites it. `default_appliances` is
    // replaced as a whole and holds ids, which serializeAccount turns into records for the answer.
    Object.assign(user, {
      ...(name !== undefined && { name }),
      ...(phone !== undefined && { phone }),
      ...(default_home !== undefined && { default_home }),
      ...(default_appliances !== undefined && { default_appliances }),
    });
    return c.json(serializeAccount(world, user));
  })
  // A wrong password is reported by `status` 0 in a successful response.
  .post('/update_password', async (c) => {
    const { old_password, new_password } = await readBody(c);
    const { user } = c.var;
    // The present password is checked first, so a request with both mistakes reports this one.
    if (old_password !== user.password) return c.json({ status: 0, err: 'Wrong present password' });
    if (typeof new_password !== 'string' || new_password.length < 6) {
      return c.json({ status: 0, err: 'Password must have at least 6 characters' });
    }
    changePassword(user, new_password, c.var.jti);
    return c.json({ status: 1 });
  })
  .post('/logout', async (c) => {
    const { notification_id } = await readBody(c);
    const { user } = c.var;
    // Only the given id is dropped, so the user's other ids stay registered. An unknown or missing
    // id changes nothing.
    user.notification_ids = user.notification_ids.filter((id) => id !== notification_id);
    return c.json({ status: 1 });
  })
  .get('/status/google', ({ var: { user }, json }) =>
    json(user.google_linked ? [{ google_account: { email: user.email, name: user.name } }] : []),
  )
  .post('/link/google', async (c) => {
    const { user } = c.var;
    // The code must equal the one stored for this user. Linking then only sets a flag; the status
    // route answers with the account's own email and name.
    if ((await readBody(c, 'code')).code !== user.google_code) refuse(401, 'Not a code of Google');
    user.google_linked = true;
    return c.json({ status: 1 });
  })
  .post('/unlink/google', (c) => {
    c.var.user.google_linked = false;
    return c.json({ status: 1 });
  })
  .get('/fav_channels', sendFavouriteChannels)
  .post('/fav_channels', async (c) => {
    const { channel_id, action } = await readBody(c);
    // The id is converted to text, so 5 and "5" mean the same channel.
    return setFavourite(c, 'channel', String(channel_id), action);
  })
  .get('/get_notification_types', (c) => c.json(notificationTypes))
  .get('/get_notification_pref', (c) => c.json({ notification_pref: c.var.user.notification_pref }))
  .post('/set_notification_pref', async (c) => {
    const { notification_pref } = await readBody(c);
    // An empty list passes the check below and clears the preferences, while a single unknown
    // value refuses the whole request.
    const known = notificationTypes.map(({ value }) => value);
    if (
      !Array.isArray(notification_pref) ||
      !notification_pref.every((one) => known.includes(one as string))
    ) {
      refuse(400, 'notification_pref holds an unknown type');
    }
    // The new list replaces the old one; nothing is merged.
    c.var.user.notification_pref = notification_pref as string[];
    return c.json({ notification_pref });
  })
  .get('/get_show_notifications', (c) =>
    c.json({ show_notifications: c.var.user.show_notifications }),
  )
  .post('/start_all_notifications', (c) =>
    c.json({ show_notifications: (c.var.user.show_notifications = true) }),
  )
  .post('/stop_all_notifications', (c) =>
    c.json({ show_notifications: (c.var.user.show_notifications = false) }),
  );
