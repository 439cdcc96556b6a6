/*
 * Carries out what signed-in users do with their devices: switching, curtains, thermostats, lights
 * and infrared, plus auto-off timers and display order. Most command routes look up the device
 * first and then hand `sendCommand` a callback that acts on it. Turning off a room calls the
 * platform directly for several devices, and the remaining routes change stored data without
 * commanding a device.
 */
import { Hono } from 'hono';
import { runSwitchCommand } from '../devices/actions.ts';
import { moveCurtain } from '../devices/curtain.ts';
import { sendSignals, readCloudSignals } from '../devices/infrared.ts';
import { setLight } from '../devices/light.ts';
import { setSwitch } from '../devices/switch.ts';
import { setThermostat } from '../devices/thermostat.ts';
import {
  respondForAll,
  readBody,
  sendCommand,
  requireDevice,
  requireHome,
  requireRoom,
  requireSwitch,
  refuse,
} from './request-helpers.ts';
import type { SignedInContext, SignedInEnv } from './request-helpers.ts';

/** Sends infrared signals through a blaster. */
export async function sendInfrared(c: SignedInContext) {
  const body = await readBody(c, 'device');
  const device = requireDevice(c, body.device);
  const { world } = c.var;
  // Signals are read inside the callback, so this happens only when `sendCommand` runs the
  // command.
  return sendCommand(c, device, () => sendSignals(world, device, readCloudSignals(world, body)));
}

export const deviceEventRoutes = new Hono<SignedInEnv>()
  .post('/switch', async (c) => {
    const body = await readBody(c, 'device');
    const device = requireDevice(c, body.device);
    return sendCommand(c, device, () => runSwitchCommand(device, body));
  })
  // Reports of what was switched over LAN: only the user's name is added to the history.
  .post('/offline_sync', async (c) => {
    const { actions } = await readBody(c);
    if (!Array.isArray(actions)) refuse(400, 'actions are needed');
    const ownHomeIds = c.var.homes.map(({ _id }) => _id);
    let synced = 0;
    for (const action of actions as Record<string, unknown>[]) {
      // An action for a deleted device must not block the others.
      const device = c.var.world.devices.find(({ wd_id }) => wd_id === action.device);
      if (!device || !ownHomeIds.includes(device.home)) continue;
      // Switch numbers start at 1 and the array at 0, so switch 2 is read from index 1. A number
      // without an output gives undefined and changes nothing.
      const last = device.switch_appliances[Number(action.switch_no) - 1]?.history.at(-1);
      // The name is filled in only if the latest history entry has the reported state and no name
      // yet. The action counts as synced either way.
      if (last && last.event_type === action.switch_state) last.username ||= c.var.user.name;
      synced++;
    }
    return c.json({ synced });
  })
  .post('/curtain', async (c) => {
    const { UDid, act_type, position } = await readBody(c, 'UDid', 'act_type');
    const device = requireDevice(c, UDid);
    return sendCommand(c, device, () => moveCurtain(device, act_type, position));
  })
  .post('/thermostat', async (c) => {
    const { UDid, act, val } = await readBody(c, 'UDid');
    const device = requireDevice(c, UDid);
    return sendCommand(c, device, () => setThermostat(device, act, val));
  })
  .post('/light_actions', async (c) => {
    const { ud_id, type, value, patternId } = await readBody(c, 'ud_id', 'type');
    const device = requireDevice(c, ud_id);
    return sendCommand(c, device, () => setLight(device, type, value, patternId));
  })
  .post('/curtain_calib', async (c) => {
    const device = requireDevice(c, (await readBody(c, 'UDid')).UDid);
    return sendCommand(c, device, () => moveCurtain(device, 'cart_down'));
  })
  .post('/ircustom', sendInfrared)
  .post('/switch_to_channel', sendInfrared)
  .post('/turnoff_room', async (c) => {
    const { platform, user, world } = c.var;
    const room = requireRoom(c, (await readBody(c, 'room')).room);
    // Devices without switch outputs are left out, so they do not appear among the results.
    const devicesInRoom = world.devices.filter(
      (device) => device.room === room._id && device.switch_appliances.length > 0,
    );
    // A disconnected device gives false without its command being run; the others are still
    // switched.
    return respondForAll(
      c,
      devicesInRoom.map(
        (device) =>
          platform.isConnected(device) &&
          platform.runCommand(device, user.name, () => setSwitch(device, 0, false)),
      ),
    );
  })
  .post('/auto_off', async (c) => {
    const { switchapp_id, status, time } = await readBody(c, 'switchapp_id');
    const { device, output } = requireSwitch(c, switchapp_id);
    // Anything but false, even a missing `status`, turns the timer on and needs a positive time.
    // The negated comparison also refuses text such as "abc", which becomes NaN.
    if (status !== false && !(Number(time) > 0)) refuse(400, 'time is needed');
    output.autooff_status = status !== false;
    output.autooff_time = status === false ? 0 : Number(time);
    // An output that is already on starts its timer now; otherwise `runCommand` starts it at the
    // next switching on. After a change from 5 to 10 minutes, the earlier timer finds a different
    // time and does nothing.
    if (device.state.switch?.relays[output.switch_no - 1]) {
      c.var.platform.scheduleAutoOff(device, output);
    }
    return c.json({ autooff_status: output.autooff_status, autooff_time: output.autooff_time });
  })
  // For rooms the body has a type and the home; a bare list contains switches.
  .post('/update_apl_position', async (c) => {
    const body = await readBody(c);
    // A bare array has no `type`, so its entries are treated as switches below.
    const list = (Array.isArray(body) ? body : body.list) as {
      apl_id: string;
      indexAt: number;
    }[];
    if (!Array.isArray(list)) refuse(400, 'A list is needed');
    // Called just for its check; the home it finds is not needed here.
    if (body.type === 'room') requireHome(c, body.home_id);
    for (const { apl_id, indexAt } of list) {
      if (body.type === 'room') requireRoom(c, apl_id).room_index = indexAt;
      else requireSwitch(c, apl_id).output.switch_index = indexAt;
    }
    return c.json({ saved: list.length });
  });
