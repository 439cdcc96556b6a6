/*
 * Stores groups of switch outputs and lights and sends one command to all members of a group. The
 * store handles listing and editing; the command route finds the user's group, runs the command on
 * each device through the platform and combines the results into one response.
 */
import { Hono } from 'hono';
import { setLight } from '../devices/light.ts';
import { setDimmer, setSwitch } from '../devices/switch.ts';
import { respondForAll, readBody } from './request-helpers.ts';
import type { SignedInEnv } from './request-helpers.ts';
import { findSwitch } from './serialize.ts';
import { createStore } from './store.ts';

const groups = createStore('group_controls', {
  noun: 'group',
  idField: 'group_control_id',
  requiredFields: { home_id: 'string', name: 'string', group_type: 'string', devices: 'array' },
  createFields: () => ({ moods: [] }),
});

export const groupControlRoutes = new Hono<SignedInEnv>()
  .get('/groups', groups.list)
  .post('/new', groups.create)
  .post('/edit', groups.edit)
  .post('/delete', groups.remove)
  .post('/', async (c) => {
    const { platform, user, world } = c.var;
    const { groupControl_id, type, value, switch_state, dimm_value } = await readBody(
      c,
      'groupControl_id',
    );
    const { devices, home_id } = groups.requireOwn(c, groupControl_id);
    const results = devices.map(({ switch_appliance }) => {
      const { device, output } = findSwitch(world, switch_appliance) ?? {};
      // An unknown switch, a device that has left the group's home or one that is offline counts
      // as failed, but the others still run.
      if (device?.home !== home_id || !output || !platform.isConnected(device)) return false;
      // With a type the value goes to a light. Otherwise a number that is absent counts as success
      // and is skipped, and the dimmer goes first: with dimm_value 40 and switch_state 0 the level
      // is set and then the output turned off. If dimming fails, switching is not tried.
      return platform.runCommand(device, user.name, () =>
        type
          ? setLight(device, type, value)
          : (typeof dimm_value !== 'number' || setDimmer(device, output.switch_no, dimm_value)) &&
            (typeof switch_state !== 'number' ||
              setSwitch(device, output.switch_no, switch_state === 1)),
      );
    });
    return respondForAll(c, results);
  });
