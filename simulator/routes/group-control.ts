import { Hono } from 'hono';
import { setLight } from '../devices/light.ts';
import { setDimmer, setSwitch } from '../devices/switch.ts';
import { allDone, bodyOf } from './call.ts';
import type { Signed } from './call.ts';
import { switchOf } from './records.ts';
import { store } from './store.ts';

const groups = store('group_controls', {
  id: 'group_control_id',
  needs: { home_id: 'string', name: 'string', group_type: 'string', devices: 'array' },
  first: () => ({ moods: [] }),
});

export const groupControl = new Hono<Signed>()
  .get('/groups', groups.list)
  .post('/new', groups.create)
  .post('/edit', groups.edit)
  .post('/delete', groups.remove)
  .post('/', async (c) => {
    const { platform, user, world } = c.var;
    const { groupControl_id, type, value, switch_state, dimm_value } = await bodyOf(
      c,
      'groupControl_id',
    );
    const { devices, home_id } = groups.own(c, groupControl_id);
    const done = devices.map(({ switch_appliance }) => {
      const { device, output } = switchOf(world, switch_appliance) ?? {};
      if (device?.home !== home_id || !output || !platform.isConnected(device)) return false;
      return platform.runCommand(device, user.name, () =>
        type
          ? setLight(device, type, value)
          : (typeof dimm_value !== 'number' || setDimmer(device, output.switch_no, dimm_value)) &&
            (typeof switch_state !== 'number' ||
              setSwitch(device, output.switch_no, switch_state === 1)),
      );
    });
    return allDone(c, done);
  });
