/*
 * Serves a user's shortcuts, which point by id at a switch, a scene or a remote. Creation checks
 * the target and its home before the store saves the shortcut. Serializing looks the target up
 * again in the current world, so a renamed scene shows its new name and a target that has vanished
 * becomes null.
 */
import { Hono } from 'hono';
import type { Platform } from '../platform.ts';
import type { Shortcut, World } from '../world.ts';
import { findRecord, requireHome, requireSwitch, refuse } from './request-helpers.ts';
import type { SignedInEnv } from './request-helpers.ts';
import { serializeAppliance, findRoomIdAndName, findSwitch, serializeSwitch } from './serialize.ts';
import { createStore } from './store.ts';

/** The switch of a shortcut with its device; null if it no longer exists. */
function serializeShortcutSwitch(platform: Platform, id?: string) {
  const { device, output } = findSwitch(platform.world, id) ?? {};
  // A device without a home counts as gone, even while the device itself is still in the world.
  if (!device?.home || !output) return null;
  return {
    ...serializeSwitch(platform, device, output),
    room_id: findRoomIdAndName(platform.world, device.room) ?? null,
    UDid: { _id: device._id, wd_id: device.wd_id },
  };
}

function serializeShortcutScene({ scenes }: World, id?: string) {
  const scene = scenes.find(({ _id }) => _id === id);
  return scene
    ? { _id: scene._id, sceneName: scene.sceneName, no_of_apps: scene.no_of_apps }
    : null;
}

function serializeShortcut(platform: Platform, { _id, home, type, ...links }: Shortcut) {
  const { world } = platform;
  // This runs for each type of shortcut; without `ir` the id is undefined and no appliance
  // matches.
  const appliance = world.ir_appliances.find((one) => one._id === links.ir?.ir_appliance);
  return {
    _id,
    home,
    type,
    ...(type === 'switch' && {
      switch_appliance: serializeShortcutSwitch(platform, links.switch_appliance),
    }),
    ...(type === 'scene' && { scene: serializeShortcutScene(world, links.scene) }),
    ...(type === 'remote' && {
      ir: { ...links.ir, ir_appliance: appliance ? serializeAppliance(world, appliance) : null },
    }),
  };
}

const shortcuts = createStore('shortcuts', {
  noun: 'shortcut',
  idField: 'id',
  requiredFields: { home: 'string', type: 'string' },
  createFields(c, body) {
    const { world, user } = c.var;
    const { type, switch_appliance, scene, ir } = body as Partial<Shortcut>;
    // The home is checked through the target, not through the `home` sent in the body. A remote
    // without a key name falls through to the refusal, as an unknown type does.
    if (type === 'switch') requireSwitch(c, switch_appliance);
    else if (type === 'scene') requireHome(c, findRecord(world.scenes, scene, 'scene').homeId);
    else if (type === 'remote' && ir?.meta.name) {
      requireHome(c, findRecord(world.ir_appliances, ir.ir_appliance, 'remote').home);
    } else refuse(400, 'A switch, a scene or a key is needed');
    // The owner is the signed-in user, whatever the body says.
    return { user: user._id };
  },
  serialize: (shortcut, c) => serializeShortcut(c.var.platform, shortcut),
});

export const shortcutRoutes = new Hono<SignedInEnv>()
  .get('/', shortcuts.list)
  .post('/new', shortcuts.create)
  .post('/delete', shortcuts.remove);
