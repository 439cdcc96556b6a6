import { setTimeout as sleep } from 'node:timers/promises';
import type { HttpBindings } from '@hono/node-server';
import { Hono } from 'hono';
import type { ContentfulStatusCode } from 'hono/utils/http-status';
import type { Platform } from './platform.ts';
import { authenticate } from './routes/authenticate.ts';
import { Refusal } from './routes/call.ts';
import type { Signed } from './routes/call.ts';
import { deviceevents } from './routes/deviceevents.ts';
import { deviceTypes } from './devices/types.ts';
import { homes } from './routes/homes.ts';
import { irAppliances } from './routes/ir-appliances.ts';
import { notifications } from './routes/notifications.ts';
import { homesOf } from './routes/records.ts';
import { rooms } from './routes/rooms.ts';
import { scenes } from './routes/scenes.ts';
import { userdevices } from './routes/userdevices.ts';
import { users } from './routes/users.ts';
import { usershortcuts } from './routes/usershortcuts.ts';
import { readToken } from './token.ts';

/** The resources below api/v1, one small application each. */
const resources: Record<string, Hono<Signed>> = {
  users,
  homes,
  rooms,
  userdevices,
  deviceevents,
  scenes,
  usershortcuts,
  ir_appliances: irAppliances,
  notifications,
};

function takeFault({ faults }: Platform, path: string, method: string) {
  const fault = faults.find(
    (one) =>
      one.path === path && (one.times ?? 1) > 0 && (one.method ?? method).toUpperCase() === method,
  );
  if (fault) fault.times = (fault.times ?? 1) - 1;
  return fault;
}

const parsed = (text: string): unknown => {
  try {
    return JSON.parse(text);
  } catch {
    return text;
  }
};

/** The cloud's REST interface, mounted at /cloud. */
export function cloud(platform: Platform, warn: (line: string) => void) {
  const app = new Hono<Signed & { Bindings: HttpBindings }>();

  // Every request passes here: it is written down, meets its fault, and knows its user.
  app.use(async (c, next) => {
    const { world, clock } = platform;
    const { method } = c.req;
    const url = new URL(c.req.url);
    const path = url.pathname.replace(/^\/cloud\/(api\/v1\/)?/, '');
    const token = /^Bearer (.+)$/.exec(c.req.header('Authorization') ?? '')?.[1];
    const claims = token && readToken(token, clock.now());
    const user = claims && world.users.find(({ _id }) => _id === claims._id);
    const body = await c.req.text();
    const entry = platform.note('cloud', {
      method,
      path: path + url.search,
      authorized: !!user,
      ...(body && { body: parsed(body) }),
    });
    c.set('platform', platform);
    c.set('world', world);
    if (user) {
      c.set('user', user);
      c.set(
        'homes',
        homesOf(world, user).filter(({ _id }) => claims.homes.includes(_id)),
      );
    }

    const fault = takeFault(platform, path, method);
    if (fault?.hang) return new Promise<never>(() => undefined);
    if (fault && (fault.status !== undefined || fault.body !== undefined)) {
      c.res = c.json(fault.body ?? {}, (fault.status ?? 200) as ContentfulStatusCode);
    } else {
      await next();
    }
    if (fault?.delayMs) await sleep(fault.delayMs);
    if (fault?.lost) c.env.incoming.socket.destroy();
    entry['status'] = c.res.status;
    return undefined;
  });

  const api = new Hono<Signed>();
  api.use(async (c, next) => (c.var.user ? next() : c.json({ message: 'Please sign in' }, 401)));
  for (const [name, resource] of Object.entries(resources)) api.route(`/${name}`, resource);
  api.get('/wubodevicetype', (c) => {
    const name = c.req.query('name');
    return c.json(deviceTypes.filter((type) => !name || type.identifier === name));
  });

  return app
    .get('/ping', (c) => c.json({ status: 1 }))
    .get('/ping/meta', (c) => c.json(platform.world.meta))
    .route('/user/authenticate', authenticate)
    .route('/api/v1', api)
    .all('*', (c) => {
      warn(`The cloud does not know ${c.req.method} ${c.req.path}`);
      return c.json({ message: `There is no ${c.req.path}` }, 404);
    })
    .onError((error, c) => {
      if (error instanceof Refusal) return c.json(error.body, error.status as ContentfulStatusCode);
      warn(error.stack ?? error.message);
      return c.json({ message: 'The simulator failed' }, 500);
    });
}
