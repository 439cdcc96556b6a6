import { setTimeout as sleep } from 'node:timers/promises';
import type { HttpBindings } from '@hono/node-server';
import { Hono } from 'hono';
import type { Context } from 'hono';
import { cors } from 'hono/cors';
import type { ContentfulStatusCode } from 'hono/utils/http-status';
import { startScheduler } from './automation.ts';
import { deviceTypes } from './devices/types.ts';
import { parseJson } from './platform.ts';
import type { Platform } from './platform.ts';
import { startWorkflowEngine } from './reactions.ts';
import { authenticate, linkCode } from './routes/authenticate.ts';
import { Refusal } from './routes/call.ts';
import type { Signed } from './routes/call.ts';
import { camera } from './routes/cameras.ts';
import { deviceevents } from './routes/deviceevents.ts';
import { epg } from './routes/epg.ts';
import { groupControl } from './routes/group-control.ts';
import { homes } from './routes/homes.ts';
import { appliances, codesets, irAppliances } from './routes/ir-appliances.ts';
import { locks } from './routes/locks.ts';
import { maintenance } from './routes/maintenance.ts';
import { notifications } from './routes/notifications.ts';
import { homesOf } from './routes/records.ts';
import { registration } from './routes/registration.ts';
import { rooms } from './routes/rooms.ts';
import { scenes, scheduleScenes, schedules } from './routes/scenes.ts';
import { submissions, submit } from './routes/submissions.ts';
import { faq, opsupport } from './routes/support.ts';
import { userdevices } from './routes/userdevices.ts';
import { users } from './routes/users.ts';
import { usershortcuts } from './routes/usershortcuts.ts';
import { workflows } from './routes/workflows.ts';
import { hasLogo } from './tables/channels.ts';
import { faceOf, logoOf, posterOf } from './tables/posters.ts';
import { productPicture } from './tables/products.ts';
import { verifyToken } from './token.ts';

/** The resources below api/v1, one small application each; some are spread over several. */
const resources: Record<string, Hono<Signed>[]> = {
  '': [registration, maintenance, locks, submissions],
  users: [users],
  homes: [homes],
  rooms: [rooms],
  userdevices: [userdevices],
  deviceevents: [deviceevents],
  group_control: [groupControl],
  scenes: [scenes],
  scheduleScenes: [scheduleScenes],
  schedules: [schedules],
  workflows: [workflows],
  usershortcuts: [usershortcuts],
  ir_appliances: [irAppliances],
  appliances: [appliances],
  codesets: [codesets],
  epg: [epg],
  camera: [camera],
  notifications: [notifications],
  opsupport: [opsupport],
  faq: [faq],
};

function takeFault({ faults }: Platform, path: string, method: string) {
  const fault = faults.find(
    (one) =>
      one.path === path && (one.times ?? 1) > 0 && (one.method ?? method).toUpperCase() === method,
  );
  if (fault) fault.times = (fault.times ?? 1) - 1;
  return fault;
}

/** Answers with a picture, if there is one. */
const sendPicture = (c: Context, picture: string | undefined) =>
  picture === undefined
    ? c.notFound()
    : c.body(picture, 200, { 'Content-Type': 'image/svg+xml', 'Cache-Control': 'max-age=86400' });

/** From where the application comes on an Android phone and on an iPhone. */
const phoneOrigins = ['https://localhost', 'capacitor://localhost'];

/** The cloud's REST interface, mounted at /cloud. */
export function createCloud(platform: Platform, warn: (line: string) => void) {
  startScheduler(platform);
  startWorkflowEngine(platform);
  const app = new Hono<Signed & { Bindings: HttpBindings }>();

  app.use(cors({ origin: phoneOrigins }));

  // Every request passes here: it is written down, meets its fault, and knows its user.
  app.use(async (c, next) => {
    const { world, clock } = platform;
    const { method } = c.req;
    const url = new URL(c.req.url);
    const path = url.pathname.replace(/^\/cloud\/(api\/v1\/)?/, '');
    const token = /^Bearer (.+)$/.exec(c.req.header('Authorization') ?? '')?.[1];
    const claims = token && verifyToken(token, clock.now());
    const user = claims && world.users.find(({ _id }) => _id === claims._id);
    const body = await c.req.text();
    const entry = platform.addLogEntry('cloud', {
      method,
      path: path + url.search,
      authorized: !!user,
      ...(body && { body: parseJson(body) ?? body }),
    });
    c.set('platform', platform);
    c.set('world', world);
    c.set('path', path);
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
      const { body = {}, status = 200 } = fault;
      // A text goes out as it is, so that an answer can also be half of one.
      c.res =
        typeof body === 'string'
          ? c.body(body, status as ContentfulStatusCode)
          : c.json(body, status as ContentfulStatusCode);
    } else {
      await next();
    }
    if (fault?.delayMs) await sleep(fault.delayMs);
    if (fault?.lost) c.env.incoming.socket.destroy();
    entry.status = c.res.status;
    return undefined;
  });

  const api = new Hono<Signed>();
  api.use(async (c, next) => (c.var.user ? next() : c.json({ message: 'Please sign in' }, 401)));
  for (const [name, routers] of Object.entries(resources)) {
    for (const router of routers) api.route(`/${name}`, router);
  }
  api.get('/wubodevicetype', (c) => {
    const name = c.req.query('name');
    return c.json(deviceTypes.filter((type) => !name || type.identifier === name));
  });

  return app
    .get('/ping', (c) => c.json({ status: 1 }))
    .get('/ping/meta', (c) => c.json(platform.world.meta))
    .get('/images/epg_channel/:file', (c) => {
      const name = c.req.param('file').replace(/\.png$/, '');
      return sendPicture(c, hasLogo(name) ? logoOf(name) : undefined);
    })
    .get('/images/epg_program/:field/:type/:title', (c) => {
      const { field, type, title } = c.req.param();
      return sendPicture(c, posterOf(field, type, title));
    })
    .get('/images/epg_people/:name', (c) => sendPicture(c, faceOf(c.req.param('name'))))
    .get('/images/:products{product_images_(partner|wubo)}/:file', (c) =>
      sendPicture(c, productPicture(c.req.param('file'))),
    )
    .route('/user/authenticate', authenticate)
    .post('/oauth/code/jwt', linkCode)
    .post('/log/stack', submit)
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
