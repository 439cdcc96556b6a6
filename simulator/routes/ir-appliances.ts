/*
 * Manages infrared remotes: single appliances, custom remotes that combine buttons of several
 * appliances, and the codesets behind them. Two stores handle creation, editing and removal, while
 * the other routes join their records with devices and codesets for the phone. An appliance refers
 * to its codeset by remote_codeset, and a group of buttons refers to its appliance by irapp; both
 * are resolved on reading, so changes show up without updating the remotes.
 */
import { Hono } from 'hono';
import { getDeviceType } from '../devices/device-types.ts';
import type { CustomRemote, World } from '../world.ts';
import { limitToTrialKeys } from '../tables/infrared.ts';
import { findRecord } from './request-helpers.ts';
import type { SignedInEnv } from './request-helpers.ts';
import { serializeAppliance, serializeDeviceInfo } from './serialize.ts';
import { createStore } from './store.ts';

const applianceStore = createStore('ir_appliances', {
  noun: 'remote',
  idField: 'id',
  requiredFields: { home: 'string', type: 'string', name: 'string' },
  // Renames two fields from the request: { name: 'TV', room: 'r1' } becomes { name: 'TV', room_id:
  // 'r1' }. An absent field is left out entirely, so an edit without a room does not overwrite the
  // stored one.
  readFields: ({ room, provider_id, ...body }) => ({
    ...body,
    ...(room !== undefined && { room_id: room }),
    ...(provider_id !== undefined && { stb_provider_id: provider_id }),
  }),
  createFields: () => ({ meta: {} }),
  serialize: (appliance, c) => serializeAppliance(c.var.world, appliance),
});
const remoteStore = createStore('custom_remotes', {
  noun: 'remote',
  idField: '_id',
  requiredFields: { home_id: 'string', buttons: 'array' },
});

/** A custom remote with its existing appliances and their key codes. */
function serializeRemoteWithCodes(world: World, { buttons, ...remote }: CustomRemote) {
  // Yields undefined for an appliance that was deleted, and the group of buttons then stays
  // without its irapp. An appliance without a known codeset is still returned. From a codeset only
  // the first entry of keys is passed on.
  const findAppliance = (id: string) => {
    const appliance = world.ir_appliances.find(({ _id }) => _id === id);
    const codeset = world.codesets.find(({ _id }) => _id === appliance?.remote_codeset);
    return (
      appliance && {
        ...serializeAppliance(world, appliance),
        remote_codeset: codeset && { ...codeset, keys: codeset.keys[0] },
      }
    );
  };
  return {
    ...remote,
    buttons: buttons.map((group) => ({ ...group, irapp: findAppliance(group.irapp) })),
  };
}

export const irApplianceRoutes = new Hono<SignedInEnv>()
  .get('/myapps', (c) => {
    const { world } = c.var;
    // The home's devices that can send infrared, which the answer keys by wd_id next to the
    // appliances.
    const blasters = world.devices.filter(
      (device) =>
        device.home === c.req.query('home') &&
        getDeviceType(device.device_type).sensors_capability.IR,
    );
    return c.json({
      appliances: applianceStore
        .findAll(c)
        .map((appliance) => serializeAppliance(world, appliance)),
      devices: Object.fromEntries(
        blasters.map((device) => [device.wd_id, serializeDeviceInfo(device)]),
      ),
    });
  })
  .post('/new', applianceStore.create)
  .post('/myapps', applianceStore.edit)
  .post('/myapps/delete', applianceStore.remove)
  .get('/customirremote', (c) => {
    const id = c.req.query('id');
    // With an id the remote comes with full appliances and key codes; the list without an id
    // leaves irapp as plain ids.
    return id
      ? c.json(serializeRemoteWithCodes(c.var.world, remoteStore.requireOwn(c, id)))
      : remoteStore.list(c);
  })
  .post('/customirremote/new', remoteStore.create)
  .post('/customirremote', remoteStore.edit);

export const applianceRoutes = new Hono<SignedInEnv>()
  .get('/type/:type', (c) => {
    const sets = c.var.world.codesets.filter(({ app_type }) => app_type === c.req.param('type'));
    // Maps each brand to the id of its codeset. If two sets share a brand, the later one wins,
    // since a repeated key overwrites the earlier entry.
    return c.json([{ brand_codeset: Object.fromEntries(sets.map((one) => [one.brand, one._id])) }]);
  })
  .get('/test_codeset', (c) => {
    // The brand takes precedence, and stb_provider stands in for it only if no brand is given;
    // both are compared with the set's brand.
    const { brand, stb_provider, type } = c.req.query();
    return c.json(
      c.var.world.codesets
        .filter((set) => set.app_type === type && set.brand === (brand ?? stb_provider))
        .map(limitToTrialKeys),
    );
  });

export const codesetRoutes = new Hono<SignedInEnv>()
  .get('/', (c) => c.json([findRecord(c.var.world.codesets, c.req.query('id'), 'codeset')]))
  .get('/latest_version', (c) => {
    // Gives the version alone, so that a caller can check it without loading the key codes.
    const { version } = findRecord(c.var.world.codesets, c.req.query('id'), 'codeset');
    return c.json({ current_version: version });
  });
