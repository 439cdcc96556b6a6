import { Hono } from 'hono';
import type { Workflow } from '../world.ts';
import { ownDevice, refuse } from './call.ts';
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
  first(c, { device_id, workflow }) {
    const { home_id } = groupStore.own(c, (workflow as Workflow).w_group);
    if (ownDevice(c, device_id).home !== home_id) refuse(400, 'A device of another home');
    return { home_id, enabled: true };
  },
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
    const { workflow_group_id, device_id } = c.req.query();
    const home = workflow_group_id
      ? groupStore.own(c, workflow_group_id).home_id
      : ownDevice(c, device_id).home;
    return c.json(
      c.var.world.workflows.filter(
        (workflow) =>
          workflow.home_id === home &&
          (workflow_group_id
            ? workflow.w_group === workflow_group_id
            : workflow.device_id === device_id),
      ),
    );
  })
  .post('/new', workflowStore.create)
  .post('/', workflowStore.edit)
  .post('/delete', workflowStore.remove)
  .get('/history', history(workflowStore.own, 'workflow'));
