import { Hono } from 'hono';
import type { Workflow } from '../world.ts';
import { ownDevice } from './call.ts';
import type { Signed } from './call.ts';
import { roomName } from './records.ts';
import { history } from './scenes.ts';
import { store } from './store.ts';

const groupStore = store('workflow_groups', {
  id: 'group',
  needs: { home_id: 'string', name: 'string', starts_at: 'number', ends_at: 'number' },
  show: (group, c) => ({ ...group, room_id: roomName(c.var.world, group.room_id) ?? null }),
});
const workflowStore = store('workflows', {
  id: 'workflow_id',
  needs: { device_id: 'string', workflow: 'object' },
  fields: ({ device_id, workflow }) => ({ ...(workflow as Workflow), device_id }),
  home: (c, { workflow }) => groupStore.own(c, (workflow as Workflow).w_group).home_id,
  first: () => ({ enabled: true }),
});

export const workflows = new Hono<Signed>()
  .get('/get_groups', groupStore.list)
  .post('/new_group', groupStore.create)
  .post('/edit_group', groupStore.edit)
  .post('/delete_group', async (c) => {
    const answer = await groupStore.remove(c);
    const { world } = c.var;
    const groups = world.workflow_groups.map(({ _id }) => _id);
    world.workflows = world.workflows.filter(({ w_group }) => groups.includes(w_group));
    return answer;
  })
  .get('/', (c) => {
    const { workflow_group_id: group, device_id: device } = c.req.query();
    const home = group ? groupStore.own(c, group).home_id : ownDevice(c, device).home;
    const here = c.var.world.workflows.filter(({ home_id }) => home_id === home);
    return c.json(
      here.filter(({ w_group, device_id }) => (group ? w_group === group : device_id === device)),
    );
  })
  .post('/new', workflowStore.create)
  .post('/', workflowStore.edit)
  .post('/delete', workflowStore.remove)
  .get('/history', history(workflowStore.own, 'workflow'));
