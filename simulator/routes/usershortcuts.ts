import { Hono } from 'hono';
import type { Platform } from '../platform.ts';
import type { Shortcut, World } from '../world.ts';
import { find, ownHome, ownSwitch, refuse } from './call.ts';
import type { Signed } from './call.ts';
import { applianceOnWire, roomName, switchOf, switchOnWire } from './records.ts';
import { store } from './store.ts';

/** The switch of a shortcut with its device, or null when either is gone. */
function shortcutSwitch(platform: Platform, id?: string) {
  const { device, output } = switchOf(platform.world, id) ?? {};
  if (!device?.home || !output) return null;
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
    ...(type === 'switch' && {
      switch_appliance: shortcutSwitch(platform, links.switch_appliance),
    }),
    ...(type === 'scene' && { scene: sceneOf(world, links.scene) }),
    ...(type === 'remote' && {
      ir: { ...links.ir, ir_appliance: appliance ? applianceOnWire(world, appliance) : null },
    }),
  };
}

const shortcuts = store('shortcuts', {
  id: 'id',
  needs: { home: 'string', type: 'string' },
  first(c, body) {
    const { world, user } = c.var;
    const { type, switch_appliance, scene, ir } = body as Partial<Shortcut>;
    if (type === 'switch') ownSwitch(c, switch_appliance);
    else if (type === 'scene') ownHome(c, find(world.scenes, scene, 'scene').homeId);
    else if (type === 'remote' && ir?.meta.name) {
      ownHome(c, find(world.ir_appliances, ir.ir_appliance, 'appliance').home);
    } else refuse(400, 'A switch, a scene or a key is needed');
    return { user: user._id };
  },
  show: (shortcut, c) => shortcutOnWire(c.var.platform, shortcut),
});

export const usershortcuts = new Hono<Signed>()
  .get('/', shortcuts.list)
  .post('/new', shortcuts.create)
  .post('/delete', shortcuts.remove);
