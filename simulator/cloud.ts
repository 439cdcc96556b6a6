/*
 * Builds the HTTP application of the simulated cloud and starts the automations that belong to it.
 * Each request passes one middleware that logs it, looks up its user and applies a planned fault,
 * and then reaches the routes. Those below /api/v1 need a signed-in user; pings, pictures,
 * authentication and the log upload do not. The routers get the platform, the world, the user and
 * the user's homes from the request's context, which the middleware must therefore fill first.
 */
import { setTimeout as sleep } from 'node:timers/promises';
import type { HttpBindings } from '@hono/node-server';
import { Hono } from 'hono';
import type { Context } from 'hono';
import { cors } from 'hono/cors';
import type { ContentfulStatusCode } from 'hono/utils/http-status';
import { startScheduler } from './automation/scheduler.ts';
import { deviceTypes } from './devices/device-types.ts';
import { parseJson } from './platform.ts';
import type { Platform } from './platform.ts';
import { startWorkflowEngine } from './automation/workflow-engine.ts';
import { authenticationRoutes, isSessionEnded, sendLinkCode } from './routes/authenticate.ts';
import { ErrorResponse } from './routes/request-helpers.ts';
import type { SignedInEnv } from './routes/request-helpers.ts';
import { cameraRoutes } from './routes/cameras.ts';
import { deviceEventRoutes } from './routes/deviceevents.ts';
import { epgRoutes } from './routes/epg.ts';
import { groupControlRoutes } from './routes/group-control.ts';
import { homeRoutes } from './routes/homes.ts';
import { applianceRoutes, codesetRoutes, irApplianceRoutes } from './routes/ir-appliances.ts';
import { lockRoutes } from './routes/locks.ts';
import { maintenanceRoutes } from './routes/maintenance.ts';
import { notificationRoutes } from './routes/notifications.ts';
import { findHomesOf } from './routes/serialize.ts';
import { registrationRoutes } from './routes/registration.ts';
import { roomRoutes } from './routes/rooms.ts';
import { sceneRoutes, routineRoutes, scheduleRoutes } from './routes/scenes.ts';
import { submissionRoutes, saveSubmission } from './routes/submissions.ts';
import { faqRoutes, ticketRoutes } from './routes/support.ts';
import { userDeviceRoutes } from './routes/userdevices.ts';
import { userRoutes } from './routes/users.ts';
import { shortcutRoutes } from './routes/usershortcuts.ts';
import { workflowRoutes } from './routes/workflows.ts';
import { hasLogo } from './tables/channels.ts';
import { drawFace, drawLogo, drawPoster } from './tables/pictures.ts';
import { drawProduct } from './tables/products.ts';
import { verifyToken } from './token.ts';

/** Routers by resource below api/v1; a resource may be split into several. */
const resources: Record<string, Hono<SignedInEnv>[]> = {
  '': [registrationRoutes, maintenanceRoutes, lockRoutes, submissionRoutes],
  users: [userRoutes],
  homes: [homeRoutes],
  rooms: [roomRoutes],
  userdevices: [userDeviceRoutes],
  deviceevents: [deviceEventRoutes],
  group_control: [groupControlRoutes],
  scenes: [sceneRoutes],
  scheduleScenes: [routineRoutes],
  schedules: [scheduleRoutes],
  workflows: [workflowRoutes],
  usershortcuts: [shortcutRoutes],
  ir_appliances: [irApplianceRoutes],
  appliances: [applianceRoutes],
  codesets: [codesetRoutes],
  epg: [epgRoutes],
  camera: [cameraRoutes],
  notifications: [notificationRoutes],
  opsupport: [ticketRoutes],
  faq: [faqRoutes],
};

/**
 * Finds the first fault for this path and method and uses it up by one. With `times: 2`, two
 * requests are affected and the third is not; without `times`, only one is. A used-up fault stays
 * in the list with 0 and is skipped, and a fault without a method fits all methods.
 */
function takeFault({ faults }: Platform, path: string, method: string) {
  const fault = faults.find(
    (candidate) =>
      candidate.path === path &&
      (candidate.times ?? 1) > 0 &&
      (candidate.method ?? method).toUpperCase() === method,
  );
  if (fault) fault.times = (fault.times ?? 1) - 1;
  return fault;
}

/** Sends an SVG picture, or 404 without one. */
const sendPicture = (c: Context, picture: string | undefined) =>
  picture === undefined
    ? c.notFound()
    : c.body(picture, 200, { 'Content-Type': 'image/svg+xml', 'Cache-Control': 'max-age=86400' });

/** The origins of the application's pages on Android and iPhone. */
const phoneOrigins = ['https://localhost', 'capacitor://localhost'];

/** The cloud's REST interface, mounted at /cloud. */
export function createCloud(platform: Platform, warn: (line: string) => void) {
  startScheduler(platform);
  // Adds a change listener to the platform, so a second call of `createCloud` for the same
  // platform would run each triggered workflow twice.
  startWorkflowEngine(platform);
  const app = new Hono<SignedInEnv & { Bindings: HttpBindings }>();

  // Comes before the logging middleware and answers preflight requests itself, so these are
  // neither logged nor able to use up a fault.
  app.use(cors({ origin: phoneOrigins }));

  // Logs every request, applies a matching fault and finds the signed-in user.
  app.use(async (c, next) => {
    const { world, clock } = platform;
    const { method } = c.req;
    const url = new URL(c.req.url);
    // '/cloud/api/v1/homes' becomes 'homes' and '/cloud/ping' becomes 'ping'. Faults are matched
    // against this short form, without the query.
    const path = url.pathname.replace(/^\/cloud\/(api\/v1\/)?/, '');
    const token = /^Bearer (.+)$/.exec(c.req.header('Authorization') ?? '')?.[1];
    const claims = token && verifyToken(token, clock.now());
    const user =
      claims && world.users.find((one) => one._id === claims._id && !isSessionEnded(one, claims));
    // Hono keeps the text it has read, so the route handlers can still read the body.
    const body = await c.req.text();
    // Logged before any fault applies, so that a request that never gets an answer appears too;
    // its entry just has no `status`.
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
      c.set('jti', claims.jti);
      // A home counts only if the user belongs to it now and the token lists it as well.
      c.set(
        'homes',
        findHomesOf(world, user).filter(({ _id }) => claims.homes.includes(_id)),
      );
    }

    const fault = takeFault(platform, path, method);
    // This promise never settles, so the client waits until it gives up.
    if (fault?.hang) return new Promise<never>(() => undefined);
    // `holdMs` waits before the handler changes anything, `delayMs` after it has done so. Both
    // take real time, even if the simulator's clock is moved forward.
    if (fault?.holdMs) await sleep(fault.holdMs);
    // A status or body replaces the handler, which then does not run: `{ status: 500 }` alone
    // answers 500 with an empty object. A fault with only delays or `lost` goes on to the real
    // handler.
    if (fault && (fault.status !== undefined || fault.body !== undefined)) {
      const { body = {}, status = 200 } = fault;
      // A text is sent unchanged, so that tests can also send broken JSON.
      c.res =
        typeof body === 'string'
          ? c.body(body, status as ContentfulStatusCode)
          : c.json(body, status as ContentfulStatusCode);
    } else {
      await next();
    }
    if (fault?.delayMs) await sleep(fault.delayMs);
    // The handler has already done its work here: the client sees a broken connection although its
    // change was made.
    if (fault?.lost) c.env.incoming.socket.destroy();
    entry.status = c.res.status;
    return undefined;
  });

  const api = new Hono<SignedInEnv>();
  // Must be registered before the routers, because Hono runs handlers in the order of
  // registration. Unknown paths below /api/v1 also answer 401 without a user.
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
      return sendPicture(c, hasLogo(name) ? drawLogo(name) : undefined);
    })
    .get('/images/epg_program/:field/:type/:title', (c) => {
      const { field, type, title } = c.req.param();
      return sendPicture(c, drawPoster(field, type, title));
    })
    .get('/images/epg_people/:name', (c) => sendPicture(c, drawFace(c.req.param('name'))))
    .get('/images/:products{product_images_(partner|wubo)}/:file', (c) =>
      sendPicture(c, drawProduct(c.req.param('file'))),
    )
    .route('/user/authenticate', authenticationRoutes)
    .post('/oauth/code/jwt', sendLinkCode)
    .post('/log/stack', saveSubmission)
    .route('/api/v1', api)
    .all('*', (c) => {
      // Reached only if no route above has answered, so it has to stay the last route.
      warn(`The cloud does not know ${c.req.method} ${c.req.path}`);
      return c.json({ message: `There is no ${c.req.path}` }, 404);
    })
    .onError((error, c) => {
      // Route handlers throw `ErrorResponse` to refuse a request, so it is sent as it is, without
      // a warning. Other errors are reported through `warn`, and the client gets only a general
      // message.
      if (error instanceof ErrorResponse)
        return c.json(error.body, error.status as ContentfulStatusCode);
      warn(error.stack ?? error.message);
      return c.json({ message: 'The simulator failed' }, 500);
    });
}
