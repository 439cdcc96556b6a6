import { Hono } from 'hono';
import { runAction } from '../devices/action.ts';
import type { Schedule } from '../world.ts';
import { allDone, answered, bodyOf, page, refuse } from './call.ts';
import type { Call, Signed } from './call.ts';
import { store } from './store.ts';

const author = ({ var: { user } }: Call) => ({ user: { _id: user._id, name: user.name } });

const sceneStore = store('scenes', {
  id: 'sceneId',
  needs: { homeId: 'string', sceneName: 'string', actions: 'array' },
  first: author,
});
const routineStore = store('scheduleScens', {
  id: 'scheduleSceneId',
  needs: { homeId: 'string', scheduleSceneName: 'string', actions: 'array', days: 'array' },
  first: author,
});
const scheduleStore = store('schedules', {
  id: 'scheduleId',
  needs: { homeId: 'string', UDid: 'string', actionType: 'string', days: 'array' },
  // What was sent beside the time comes back apart from it.
  show: (item) => ({ ...item, hour: Number(item.hour), mins: Number(item.mins), args: item }),
});

/** A page of what a schedule, routine or workflow did, newest first. */
export const history =
  (own: (c: Call, id: unknown) => { _id: string }, query = 'id') =>
  (c: Call) => {
    const { _id } = own(c, c.req.query(query));
    return c.json(page(c, c.var.world.runs.filter((run) => run.of === _id).reverse()));
  };

export const scenes = new Hono<Signed>()
  .get('/get', (c) => c.json({ scenes: sceneStore.all(c), scheduleScens: routineStore.all(c) }))
  .post('/create', sceneStore.create)
  .post('/edit', sceneStore.edit)
  .post('/delete', sceneStore.remove)
  .post('/trigger', async (c) => {
    const { platform, user } = c.var;
    const { homeId, actions } = sceneStore.own(c, (await bodyOf(c, 'sceneId')).sceneId);
    return allDone(
      c,
      actions.map((action) => runAction(platform, homeId, action, user.name)),
    );
  });

export const scheduleScenes = new Hono<Signed>()
  .post('/create', routineStore.create)
  .post('/edit', routineStore.edit)
  .post('/triggerActive', routineStore.edit)
  .post('/delete', routineStore.remove)
  .get('/history', history(routineStore.own));

/** The query key that names an appliance, with what its schedules know it by. */
const appliances: Record<string, (schedule: Schedule) => unknown> = {
  switch_appliance_id: ({ id, type }) => type !== 'curtain' && id,
  curtain_appliance_id: ({ UDid, type }) => type === 'curtain' && UDid,
  ir_appliance_id: ({ ir_appliance_id }) => ir_appliance_id,
};

export const schedules = new Hono<Signed>()
  .get('/get', (c) => {
    const [kind = '', id] = Object.entries(c.req.query())[0] ?? [];
    const idOf = appliances[kind] ?? refuse(400, 'An appliance is needed');
    const mine = c.var.homes.map(({ _id }) => _id);
    const found = c.var.world.schedules.filter(
      (schedule) => mine.includes(schedule.homeId) && idOf(schedule) === id,
    );
    return c.json(found.map((schedule) => scheduleStore.show(schedule, c)));
  })
  .post('/create', scheduleStore.create)
  .post('/edit', scheduleStore.edit)
  .post('/triggerActive', scheduleStore.edit)
  .post('/delete', scheduleStore.remove)
  .post('/dismiss_schedule', async (c) => {
    const { schedule_id, is_cancelled, notification_id } = await bodyOf(c, 'schedule_id');
    scheduleStore.own(c, schedule_id).is_cancelled = is_cancelled === true;
    answered(c, notification_id);
    return c.json({ status: 1 });
  })
  .get('/history', history(scheduleStore.own));
