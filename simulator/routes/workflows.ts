/*
 * Serves workflow groups and the triggers inside them, each from its own store. A trigger belongs
 * to a group through `w_group` and takes its home from that group, so the group has to exist
 * first. Deleting a group also clears out its triggers.
 */
import { Hono } from 'hono';
import type { Workflow } from '../world.ts';
import { requireDevice } from './request-helpers.ts';
import type { SignedInEnv } from './request-helpers.ts';
import { findRoomIdAndName } from './serialize.ts';
import { createHistoryHandler } from './scenes.ts';
import { createStore } from './store.ts';

const groupStore = createStore('workflow_groups', {
  noun: 'workflow',
  idField: 'group',
  requiredFields: { home_id: 'string', name: 'string', starts_at: 'number', ends_at: 'number' },
  serialize: (group, c) => ({
    ...group,
    room_id: findRoomIdAndName(c.var.world, group.room_id) ?? null,
  }),
});
const workflowStore = createStore('workflows', {
  noun: 'trigger',
  idField: 'workflow_id',
  requiredFields: { device_id: 'string', workflow: 'object' },
  // `device_id` is spread last, so the checked top-level field wins over one inside `workflow`.
  readFields: ({ device_id, workflow }) => ({ ...(workflow as Workflow), device_id }),
  findHome: (c, { workflow }) => groupStore.requireOwn(c, (workflow as Workflow).w_group).home_id,
  createFields: () => ({ enabled: true }),
});

export const workflowRoutes = new Hono<SignedInEnv>()
  .get('/get_groups', groupStore.list)
  .post('/new_group', groupStore.create)
  .post('/edit_group', groupStore.edit)
  .post('/delete_group', async (c) => {
    // The group must be gone before the filter below, which keeps the triggers whose group still
    // exists. If the removal throws, no trigger is touched.
    const answer = await groupStore.remove(c);
    const { world } = c.var;
    const groups = world.workflow_groups.map(({ _id }) => _id);
    world.workflows = world.workflows.filter(({ w_group }) => groups.includes(w_group));
    return answer;
  })
  .get('/', (c) => {
    const { workflow_group_id: group, device_id: device } = c.req.query();
    // A group takes precedence when both parameters are sent, and the device is then ignored.
    // Either lookup also yields the home that limits the list.
    const home = group ? groupStore.requireOwn(c, group).home_id : requireDevice(c, device).home;
    const workflowsInHome = c.var.world.workflows.filter(({ home_id }) => home_id === home);
    return c.json(
      workflowsInHome.filter(({ w_group, device_id }) =>
        group ? w_group === group : device_id === device,
      ),
    );
  })
  .post('/new', workflowStore.create)
  .post('/', workflowStore.edit)
  .post('/delete', workflowStore.remove)
  .get('/history', createHistoryHandler(workflowStore.requireOwn, 'workflow'));
