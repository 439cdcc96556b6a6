import { Hono } from 'hono';
import { meter } from '../devices/energy.ts';
import { typeOf } from '../devices/types.ts';
import { bodyOf, ownDevice, ownHome, ownRoom, ownSwitch, refuse } from './call.ts';
import type { Signed } from './call.ts';
import { deviceInfo, deviceOnWire, roomName, switchOnWire } from './records.ts';

const DAY = 86_400_000;

const applianceTypes =
  'Wifi Router,TV,Toaster,Streaming Devices,Setup Box,Vacuum Cleaner,Table Fans,Rice Cooker,Refrigerator,Cordless Phone,Game Console,Air Conditioner,Iron Box,Coolers,Computer,Ceiling Fans,Mobile Phone,Audio System,Lights,Hair Dryer,Coffee Maker,DVR,Grinder,Oven,Induction Stove,Washing Machine,Monitor,Water Purifier,Kettle,Mosquito Repellant,Geysers,Printer,Chimney,Water Pump,Air Frier'.split(
    ',',
  );

/** What a switch's settings may change, each with the type it must have. */
const switchFields = {
  name: 'string',
  appliance_type: 'string',
  is_configured: 'boolean',
  show_in_app: 'boolean',
  moods: 'object',
  patterns: 'object',
};

export const userdevices = new Hono<Signed>()
  .get('/mydevices', (c) => {
    const { world, platform } = c.var;
    const home = ownHome(c, c.req.query('home'));
    const here = world.devices.filter((device) => device.home === home._id);
    const listed = (room: string | null) =>
      here
        .filter((device) => device.room === room)
        .map((device) => deviceOnWire(platform, device, c.req.query('append')));
    return c.json({
      rooms: world.rooms
        .filter((room) => room.home === home._id)
        .map(({ _id, name }) => ({ room_id: _id, room_name: name, devices: listed(_id) })),
      other_devices: listed(null),
    });
  })
  .get('/byroom', (c) => {
    const room = ownRoom(c, c.req.query('room'));
    const inside = c.var.world.devices.filter((device) => device.room === room._id);
    return c.json({
      switchAppliances: inside.flatMap((device) =>
        device.switch_appliances.map((output) => switchOnWire(c.var.platform, device, output)),
      ),
      devicesInfo: Object.fromEntries(inside.map((device) => [device.wd_id, deviceInfo(device)])),
      power_flag: inside.some((device) => typeOf(device.device_type).reports_power),
    });
  })
  .get('/device', (c) =>
    c.json(deviceOnWire(c.var.platform, ownDevice(c, c.req.query('userdevice')))),
  )
  .post('/userdevice', async (c) => {
    const { id, device_name, room_id, notif } = await bodyOf(c, 'id');
    const device = ownDevice(c, id);
    if (device_name !== undefined && !String(device_name).trim()) refuse(400, 'A name is needed');
    if (room_id && ownRoom(c, room_id).home !== device.home) refuse(400, 'A room of another home');
    Object.assign(device, {
      ...(device_name !== undefined && { device_name }),
      ...(room_id !== undefined && { room: room_id }),
      ...(Array.isArray(notif) && { notif }),
    });
    return c.json(deviceOnWire(c.var.platform, device));
  })
  .post('/userdevice/delete', async (c) => {
    const { world } = c.var;
    const device = ownDevice(c, (await bodyOf(c, 'id')).id);
    world.devices = world.devices.filter((other) => other !== device);
    for (const appliance of world.ir_appliances) {
      if (appliance.paired_ud === device._id) appliance.paired_ud = null;
    }
    return c.json({ deleted: device._id });
  })
  .get('/get_ips', (c) => {
    const home = ownHome(c, c.req.query('home_id'));
    return c.json(
      Object.fromEntries(
        c.var.world.devices
          .filter((device) => device.home === home._id && device.address)
          .map(({ wifi_local_name, address }) => [wifi_local_name, address]),
      ),
    );
  })
  .get('/general_appliances', (c) => c.json(applianceTypes.map((appname) => ({ appname }))))
  .post('/switch', async (c) => {
    const { id, ...changes } = await bodyOf(c, 'id');
    const { device, output } = ownSwitch(c, id);
    for (const [field, type] of Object.entries(switchFields)) {
      const value = changes[field];
      if (value === undefined) continue;
      if (typeof value !== type) refuse(400, `${field} is not a ${type}`);
      Object.assign(output, { [field]: value });
    }
    return c.json(switchOnWire(c.var.platform, device, output));
  })
  .get('/basic_switch_details', (c) => {
    const { world, homes } = c.var;
    const asked = (name: string) => (c.req.query(name) ?? '').split(',');
    const mine = homes.map(({ _id }) => _id);
    return c.json({
      rooms: asked('rooms').flatMap((id) => roomName(world, id) ?? []),
      switch_appliances: world.devices
        .filter((device) => mine.includes(device.home))
        .flatMap((device) => device.switch_appliances)
        .filter(({ _id }) => asked('switch_appliances').includes(_id))
        .map(({ _id, name, appliance_type }) => ({ _id, name, appliance_type })),
    });
  })
  .get('/switch/history', (c) => {
    const { output } = ownSwitch(c, c.req.query('switch_id'));
    // The application names a day by its midnight in UTC and means the user's own day.
    const day = new Date(Number(c.req.query('time')));
    if (isNaN(day.getTime())) refuse(400, 'time is needed');
    const from = new Date(day.getUTCFullYear(), day.getUTCMonth(), day.getUTCDate()).getTime();
    return c.json(
      output.history.filter(({ timestamp }) => timestamp >= from && timestamp < from + DAY),
    );
  })
  .post('/new_energy_data', async (c) => {
    const { device_id, interval, hone_id, ...range } = await bodyOf(
      c,
      'device_id',
      'interval',
      'hone_id',
    );
    const home = ownHome(c, hone_id);
    const [from, to] = [Number(range['timefrom']), Number(range['timeto'])];
    if (!(from <= to)) refuse(400, 'timefrom and timeto are needed');
    const points = new Map<number, number>();
    for (const id of device_id.split(',')) {
      const device = ownDevice(c, id);
      if (device.home !== home._id) refuse(400, 'A device of another home');
      meter(device, c.var.platform.clock.now());
      for (const { from: at, joules } of device.energy) {
        if (at < from || at > to) continue;
        const point = interval === 'today' ? new Date(at).getHours() : new Date(at).getDate();
        points.set(point, (points.get(point) ?? 0) + joules);
      }
    }
    return c.json([...points].map(([_id, avg_energy]) => ({ _id, avg_energy })));
  })
  .get('/feature_support', (c) => {
    const { features } = ownDevice(c, c.req.query('userDevice'));
    const asked = (c.req.query('ask') ?? '').split(',');
    const known = Object.entries(features).filter(([key]) => asked.includes(key));
    if (known.length === 0) return c.json({ message: 'This device has no additional features' });
    return c.json({ features: Object.fromEntries(known) });
  })
  // The application changes a feature by a GET; the device confirms through the broker.
  .get('/toggle_feature', (c) => {
    const { platform } = c.var;
    const { feature = '', action = '', home_id, _id } = c.req.query();
    const device = ownDevice(c, _id);
    if (device.home !== home_id) refuse(400, 'A device of another home');
    // The one feature whose name in a change is not the key that it is asked by.
    const known = device.features[feature === 'dimmer_disable' ? 'use_dimmer_1' : feature];
    if (!known?.supported) refuse(404, 'The device does not have this feature');
    if (!platform.hears(device)) refuse(424, 'The device is not connected');
    if ('isEnabled' in known.data) {
      if (action !== 'enable' && action !== 'disable') refuse(400, 'action is enable or disable');
      known.data['isEnabled'] = action === 'enable';
    } else {
      known.data['value'] = Number(action);
    }
    platform.report(device, { ev: { name: 'CFG_RCVD', val: '1' } });
    return c.json({ sent: true });
  });
