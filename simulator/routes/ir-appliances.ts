import { Hono } from 'hono';
import { getDeviceType } from '../devices/types.ts';
import type { CustomRemote, World } from '../world.ts';
import { onTrial } from '../tables/infrared.ts';
import { find } from './call.ts';
import type { Signed } from './call.ts';
import { applianceOnWire, deviceInfo } from './records.ts';
import { store } from './store.ts';

const applianceStore = store('ir_appliances', {
  id: 'id',
  needs: { home: 'string', type: 'string', name: 'string' },
  fields: ({ room, provider_id, ...body }) => ({
    ...body,
    ...(room !== undefined && { room_id: room }),
    ...(provider_id !== undefined && { stb_provider_id: provider_id }),
  }),
  first: () => ({ meta: {} }),
  show: (appliance, c) => applianceOnWire(c.var.world, appliance),
});
const remoteStore = store('custom_remotes', {
  id: '_id',
  needs: { home_id: 'string', buttons: 'array' },
});

/** A custom remote with its appliances and the codes of their keys, as far as they still exist. */
function remoteInDetail(world: World, { buttons, ...remote }: CustomRemote) {
  const applianceOf = (id: string) => {
    const appliance = world.ir_appliances.find(({ _id }) => _id === id);
    const codeset = world.codesets.find(({ _id }) => _id === appliance?.remote_codeset);
    return (
      appliance && {
        ...applianceOnWire(world, appliance),
        remote_codeset: codeset && { ...codeset, keys: codeset.keys[0] },
      }
    );
  };
  return {
    ...remote,
    buttons: buttons.map((group) => ({ ...group, irapp: applianceOf(group.irapp) })),
  };
}

export const irAppliances = new Hono<Signed>()
  .get('/myapps', (c) => {
    const { world } = c.var;
    const blasters = world.devices.filter(
      (device) =>
        device.home === c.req.query('home') &&
        getDeviceType(device.device_type).sensors_capability.IR,
    );
    return c.json({
      appliances: applianceStore.all(c).map((appliance) => applianceOnWire(world, appliance)),
      devices: Object.fromEntries(blasters.map((device) => [device.wd_id, deviceInfo(device)])),
    });
  })
  .post('/new', applianceStore.create)
  .post('/myapps', applianceStore.edit)
  .post('/myapps/delete', applianceStore.remove)
  .get('/customirremote', (c) => {
    const id = c.req.query('id');
    return id ? c.json(remoteInDetail(c.var.world, remoteStore.own(c, id))) : remoteStore.list(c);
  })
  .post('/customirremote/new', remoteStore.create)
  .post('/customirremote', remoteStore.edit);

export const appliances = new Hono<Signed>()
  .get('/type/:type', (c) => {
    const sets = c.var.world.codesets.filter(({ app_type }) => app_type === c.req.param('type'));
    return c.json([{ brand_codeset: Object.fromEntries(sets.map((one) => [one.brand, one._id])) }]);
  })
  .get('/test_codeset', (c) => {
    const { brand, stb_provider, type } = c.req.query();
    return c.json(
      c.var.world.codesets
        .filter((set) => set.app_type === type && set.brand === (brand ?? stb_provider))
        .map(onTrial),
    );
  });

export const codesets = new Hono<Signed>()
  .get('/', (c) => c.json([find(c.var.world.codesets, c.req.query('id'), 'codeset')]))
  .get('/latest_version', (c) => {
    const { version } = find(c.var.world.codesets, c.req.query('id'), 'codeset');
    return c.json({ current_version: version });
  });
