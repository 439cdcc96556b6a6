/*
 * Scenes, routines and schedules share one pattern: a store made by createStore supplies their
 * create, edit and delete handlers, and its requireOwn guards the routes written out here. Those
 * add what the stores do not cover, namely running a scene's actions, paging through past runs,
 * finding schedules by appliance and dismissing a schedule.
 */
import { Hono } from 'hono';
import { runAction } from '../devices/actions.ts';
import type { Schedule } from '../world.ts';
import {
  respondForAll,
  markNotificationAnswered,
  readBody,
  paginate,
  refuse,
} from './request-helpers.ts';
import type { SignedInContext, SignedInEnv } from './request-helpers.ts';
import { createStore } from './store.ts';

/**
 * Passed as createFields to the scene and routine stores; schedules are set up without it.
 */
const createAuthor = ({ var: { user } }: SignedInContext) => ({
  user: { _id: user._id, name: user.name },
});

const sceneStore = createStore('scenes', {
  noun: 'scene',
  idField: 'sceneId',
  requiredFields: { homeId: 'string', sceneName: 'string', actions: 'array' },
  createFields: createAuthor,
});
const routineStore = createStore('scheduleScens', {
  noun: 'routine',
  idField: 'scheduleSceneId',
  requiredFields: {
    homeId: 'string',
    scheduleSceneName: 'string',
    actions: 'array',
    days: 'array',
  },
  createFields: createAuthor,
});
const scheduleStore = createStore('schedules', {
  noun: 'schedule',
  idField: 'scheduleId',
  requiredFields: { homeId: 'string', UDid: 'string', actionType: 'string', days: 'array' },
  // The cloud returns the sent fields as `args` beside the parsed time.
  serialize: (item) => ({ ...item, hour: Number(item.hour), mins: Number(item.mins), args: item }),
});

/** Sends a page of a schedule's, routine's or workflow's history, newest first. */
export const createHistoryHandler =
  (own: (c: SignedInContext, id: unknown) => { _id: string }, query = 'id') =>
  (c: SignedInContext) => {
    const { _id } = own(c, c.req.query(query));
    // filter returns a new array, so reverse leaves world.runs untouched. The result is newest
    // first as long as runs are appended in order of time.
    return c.json(paginate(c, c.var.world.runs.filter((run) => run.of === _id).reverse()));
  };

export const sceneRoutes = new Hono<SignedInEnv>()
  .get('/get', (c) =>
    c.json({ scenes: sceneStore.findAll(c), scheduleScens: routineStore.findAll(c) }),
  )
  .post('/create', sceneStore.create)
  .post('/edit', sceneStore.edit)
  .post('/delete', sceneStore.remove)
  .post('/trigger', async (c) => {
    const { platform, user } = c.var;
    const { homeId, actions } = sceneStore.requireOwn(c, (await readBody(c, 'sceneId')).sceneId);
    // map goes through the whole list before respondForAll looks at the results, so a false does
    // not stop later actions. With true, false, true the answer is 424 although the other two have
    // been run.
    return respondForAll(
      c,
      actions.map((action) => runAction(platform, homeId, action, user.name)),
    );
  });

export const routineRoutes = new Hono<SignedInEnv>()
  .post('/create', routineStore.create)
  .post('/edit', routineStore.edit)
  .post('/triggerActive', routineStore.edit)
  .post('/delete', routineStore.remove)
  .get('/history', createHistoryHandler(routineStore.requireOwn));

/** How a schedule refers to its appliance, by the name of the query parameter. */
const applianceIds: Record<string, (schedule: Schedule) => unknown> = {
  // For a curtain this yields false, which never equals the text of a query parameter, so the
  // schedule is left out. The next entry does the same for everything but curtains.
  switch_appliance_id: ({ id, type }) => type !== 'curtain' && id,
  curtain_appliance_id: ({ UDid, type }) => type === 'curtain' && UDid,
  ir_appliance_id: ({ ir_appliance_id }) => ir_appliance_id,
};

export const scheduleRoutes = new Hono<SignedInEnv>()
  .get('/get', (c) => {
    // Only the first query parameter is read: its name picks the lookup and its value is the id
    // sought. Without a query, `kind` is empty, matches no lookup and leads to the 400.
    const [kind = '', id] = Object.entries(c.req.query())[0] ?? [];
    const getApplianceId = applianceIds[kind] ?? refuse(400, 'An appliance is needed');
    const ownHomeIds = c.var.homes.map(({ _id }) => _id);
    const found = c.var.world.schedules.filter(
      (schedule) => ownHomeIds.includes(schedule.homeId) && getApplianceId(schedule) === id,
    );
    return c.json(found.map((schedule) => scheduleStore.serialize(schedule, c)));
  })
  .post('/create', scheduleStore.create)
  .post('/edit', scheduleStore.edit)
  .post('/triggerActive', scheduleStore.edit)
  .post('/delete', scheduleStore.remove)
  .post('/dismiss_schedule', async (c) => {
    const { schedule_id, is_cancelled, notification_id } = await readBody(c, 'schedule_id');
    // Only a literal true cancels; any other value, or none, clears the flag.
    scheduleStore.requireOwn(c, schedule_id).is_cancelled = is_cancelled === true;
    // Comes after requireOwn, so nothing is marked if the schedule is refused. A missing
    // notification_id matches no notification and is ignored.
    markNotificationAnswered(c, notification_id);
    return c.json({ status: 1 });
  })
  .get('/history', createHistoryHandler(scheduleStore.requireOwn));
