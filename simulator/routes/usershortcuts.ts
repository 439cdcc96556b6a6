import { randomUUID } from 'node:crypto';
import { Hono } from 'hono';
import type { Platform } from '../platform.ts';
import type { Shortcut, World } from '../world.ts';
import { bodyOf, find, ownHome, ownSwitch, refuse } from './call.ts';
import type { Signed } from './call.ts';
import { applianceOnWire, roomName, switchOf, switchOnWire } from './records.ts';

/** The switch of a shortcut with its device, or null when either is gone. */
function shortcutSwitch(platform: Platform, id?: string) {
  const { device, output } = switchOf(platform.world, id) ?? {};
  if (!device || !output) return null;
  return {
    ...switchOnWire(platform, device, output),
    room_id: roomName(platform.world, device.room) ?? null,
    UDid: { _id: device._id, wd_id: device.wd_id },
  };
}

function sceneOf({ scenes }: World, id?: string) {
  const scene = scenes.find(({ _id }) => _id === id);
  return scene
    ? { _id: scene._id, sceneName: scene.sceneName, no_of_apps: scene.no_of_apps }
    : null;
}

function shortcutOnWire(platform: Platform, { _id, home, type, ...links }: Shortcut) {
  const { world } = platform;
  const appliance = world.ir_appliances.find((one) => one._id === links.ir?.ir_appliance);
  return {
    _id,
    home,
    type,
    ...(type === 'switch' && { switch_appliance: shortcutSwitch(platform, links.switch_appliance) }),
    ...(type === 'scene' && { scene: sceneOf(world, links.scene) }),
    ...(type === 'remote' && {
      ir: { ...links.ir, ir_appliance: appliance ? applianceOnWire(world, appliance) : null },
    }),
  };
}

export const usershortcuts = new Hono<Signed>()
  .get('/', (c) => {
    const { world, user, platform } = c.var;
    const home = ownHome(c, c.req.query('home'));
    return c.json(
      world.shortcuts
        .filter((shortcut) => shortcut.user === user._id && shortcut.home === home._id)
        .map((shortcut) => shortcutOnWire(platform, shortcut)),
    );
  })
  .post('/new', async (c) => {
    const { world, user } = c.var;
    const { type, home, ...body } = await bodyOf(c, 'type', 'home');
    const { switch_appliance, scene, ir } = body as Partial<Shortcut>;
    ownHome(c, home);
    const shortcut = { _id: randomUUID(), user: user._id, home };
    if (type === 'switch' && switch_appliance) {
      ownSwitch(c, switch_appliance);
      world.shortcuts.push({ ...shortcut, type, switch_appliance });
    } else if (type === 'scene' && scene) {
      ownHome(c, find(world.scenes, scene, 'scene').homeId);
      world.shortcuts.push({ ...shortcut, type, scene });
    } else if (type === 'remote' && ir?.meta.name) {
      ownHome(c, find(world.ir_appliances, ir.ir_appliance, 'appliance').home);
      world.shortcuts.push({ ...shortcut, type, ir });
    } else {
      refuse(400, 'A switch, a scene or a key is needed');
    }
    return c.json({ _id: shortcut._id });
  })
  .post('/delete', async (c) => {
    const { world, user } = c.var;
    const shortcut = find(world.shortcuts, (await bodyOf(c, 'id')).id, 'shortcut');
    if (shortcut.user !== user._id) refuse(403, 'Not a shortcut of yours');
    world.shortcuts = world.shortcuts.filter((other) => other !== shortcut);
    return c.json({ deleted: shortcut._id });
  });
