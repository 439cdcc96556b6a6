/*
 * Answers requests about the devices of a home: lists by room, names and rooms, switch settings
 * and history, energy, power and optional features. Routes that change a device or switch finish
 * their checks before they write, so a refused request leaves the record as it was. The energy
 * routes share findEnergy and differ in how they add up its pieces, by time or by device. Most
 * answers about devices and outputs get their shape from the serialize functions.
 */
import { randomUUID } from 'node:crypto';
import { Hono } from 'hono';
import { updateEnergy } from '../devices/energy.ts';
import { getDeviceType } from '../devices/device-types.ts';
import type { Device } from '../world.ts';
import {
  readBody,
  checkTypes,
  requireDevice,
  requireHome,
  requireRoom,
  requireSwitch,
  refuse,
} from './request-helpers.ts';
import type { SignedInContext, SignedInEnv } from './request-helpers.ts';
import {
  serializeDeviceInfo,
  serializeDevice,
  findRoomIdAndName,
  getVisibleOutputs,
  serializeSwitch,
} from './serialize.ts';

const DAY = 86_400_000;

/**
 * Split at commas, so no name in the list may contain one.
 */
const applianceTypes =
  'Wifi Router,TV,Toaster,Streaming Devices,Setup Box,Vacuum Cleaner,Table Fans,Rice Cooker,Refrigerator,Cordless Phone,Game Console,Air Conditioner,Iron Box,Coolers,Computer,Ceiling Fans,Mobile Phone,Audio System,Lights,Hair Dryer,Coffee Maker,DVR,Grinder,Oven,Induction Stove,Washing Machine,Monitor,Water Purifier,Kettle,Mosquito Repellant,Geysers,Printer,Chimney,Water Pump,Air Frier'.split(
    ',',
  );

/** The fields of a switch that can be changed, with their types. */
const switchFields = {
  name: 'string',
  appliance_type: 'string',
  is_configured: 'boolean',
  show_in_app: 'boolean',
  moods: 'array',
  patterns: 'array',
};

/** Sends a device record with the relations in `append`. */
const sendDevice = (c: SignedInContext) => {
  const { userdevice, append } = c.req.query();
  return c.json(serializeDevice(c.var.platform, requireDevice(c, userdevice), append));
};

/** Energy use of the requested devices, by hour of the day or day of the month. */
async function findEnergy(c: SignedInContext) {
  const { device_id, interval, ...body } = await readBody(c, 'device_id', 'interval');
  // Both spellings of the field are accepted; `hone_id` wins if both are sent.
  const home = requireHome(c, body.hone_id ?? body.home_id);
  const from = Number(body.timefrom);
  const to = Number(body.timeto);
  // Missing or unreadable times become NaN, for which every comparison is false. Testing `from >
  // to` instead would let them through.
  if (!(from <= to)) refuse(400, 'timefrom and timeto are needed');
  return device_id.split(',').flatMap((id) => {
    const device = requireDevice(c, id);
    if (device.home !== home._id) refuse(400, 'A device of another home');
    // This has to run before `energy` is read, or the answer would use the list as it was before
    // the request.
    updateEnergy(device, c.var.platform.clock.now());
    // A piece is chosen by its start alone, with both limits included. One that starts at 14:20 on
    // the 5th gets `at` 14 for the interval `today` and 5 for any other, in local time.
    return device.energy
      .filter((piece) => piece.from >= from && piece.from <= to)
      .map(({ from: at, joules }) => ({
        wd_id: device.wd_id,
        joules,
        at: interval === 'today' ? new Date(at).getHours() : new Date(at).getDate(),
      }));
  });
}

/** The wanted devices of a home by room; `relations` is used if the query has no `append`. */
function groupByRoom(
  c: SignedInContext,
  isWanted: (device: Device) => boolean,
  relations?: string,
) {
  const { world, platform } = c.var;
  const home = requireHome(c, c.req.query('home'));
  const devicesInHome = world.devices.filter(
    (device) => device.home === home._id && isWanted(device),
  );
  // Devices outside a room are found by comparing with null, so `room` must be null for them, not
  // undefined. An empty `append` in the query still overrides `relations` and gives basic records.
  const listDevices = (room: string | null) =>
    devicesInHome
      .filter((device) => device.room === room)
      .map((device) => serializeDevice(platform, device, c.req.query('append') ?? relations));
  return {
    rooms: world.rooms
      .filter((room) => room.home === home._id)
      .map(({ _id, name }) => ({ room_id: _id, room_name: name, devices: listDevices(_id) })),
    other_devices: listDevices(null),
  };
}

export const userDeviceRoutes = new Hono<SignedInEnv>()
  .get('/mydevices', (c) => c.json(groupByRoom(c, () => true)))
  .get('/mydevicefirmwareupdates', (c) =>
    c.json(groupByRoom(c, ({ firmware_update }) => !!firmware_update, 'room,wubodevice')),
  )
  .get('/byroom', (c) => {
    const room = requireRoom(c, c.req.query('room'));
    const devicesInRoom = c.var.world.devices.filter((device) => device.room === room._id);
    // The outputs of all devices form one flat list. Their `device_id` is the `wd_id` that serves
    // as key in `devicesInfo`, which connects the two.
    return c.json({
      switchAppliances: devicesInRoom.flatMap((device) =>
        getVisibleOutputs(device).map((output) => serializeSwitch(c.var.platform, device, output)),
      ),
      devicesInfo: Object.fromEntries(
        devicesInRoom.map((device) => [device.wd_id, serializeDeviceInfo(device)]),
      ),
      power_flag: devicesInRoom.some((device) => getDeviceType(device.device_type).reports_power),
    });
  })
  .get('/device', sendDevice)
  .get('/userdevice', sendDevice)
  .post('/userdevice', async (c) => {
    const { id, device_name, room_id, notif } = await readBody(c, 'id');
    const device = requireDevice(c, id);
    // A missing name means no change, while a blank one is refused.
    if (device_name !== undefined && !String(device_name).trim()) refuse(400, 'A name is needed');
    if (room_id && requireRoom(c, room_id).home !== device.home)
      refuse(400, 'A room of another home');
    // Only fields that were sent are written. A `room_id` of null skips the check above and takes
    // the device out of its room; a `notif` that is not an array is ignored.
    Object.assign(device, {
      ...(device_name !== undefined && { device_name }),
      ...(room_id !== undefined && { room: room_id }),
      ...(Array.isArray(notif) && { notif }),
    });
    return c.json(serializeDevice(c.var.platform, device));
  })
  .post('/userdevice/delete', async (c) => {
    const device = requireDevice(c, (await readBody(c, 'id')).id);
    // Comparing the objects themselves limits the removal to this one device.
    c.var.platform.removeFromHome((one) => one === device);
    return c.json({ deleted: device._id });
  })
  .get('/get_ips', (c) => {
    const home = requireHome(c, c.req.query('home_id'));
    // `lan` excludes a device only if it is explicitly false; undefined counts as reachable. The
    // names are keys, so of two devices with the same name only the later one is sent.
    return c.json(
      Object.fromEntries(
        c.var.world.devices
          .filter((device) => device.home === home._id && device.address && device.lan !== false)
          .map(({ wifi_local_name, address }) => [wifi_local_name, address]),
      ),
    );
  })
  .get('/general_appliances', (c) => c.json(applianceTypes.map((appname) => ({ appname }))))
  .post('/switch', async (c) => {
    const { id, ...changes } = await readBody(c, 'id');
    const { device, output } = requireSwitch(c, id);
    // All types are checked before the loop writes the first field, so a wrong one cannot leave
    // the switch half changed.
    checkTypes(changes, switchFields);
    for (const [field, value] of Object.entries(changes)) {
      // Other fields in the request are skipped without an error.
      if (field in switchFields) Object.assign(output, { [field]: value });
    }
    // The new id comes before the spread, so a pattern that already has an `_id` keeps it and only
    // new patterns get one.
    output.patterns = (output.patterns as object[]).map((one) => ({ _id: randomUUID(), ...one }));
    return c.json(serializeSwitch(c.var.platform, device, output));
  })
  .get('/basic_switch_details', (c) => {
    const { world, homes } = c.var;
    const asked = (name: string) => (c.req.query(name) ?? '').split(',');
    // Outputs are limited to the user's homes. Ids that are not found are left out of the answer
    // rather than refused.
    const ownHomeIds = homes.map(({ _id }) => _id);
    return c.json({
      rooms: asked('rooms').flatMap((id) => findRoomIdAndName(world, id) ?? []),
      switch_appliances: world.devices
        .filter((device) => ownHomeIds.includes(device.home))
        .flatMap((device) => device.switch_appliances)
        .filter(({ _id }) => asked('switch_appliances').includes(_id))
        .map(({ _id, name, appliance_type }) => ({ _id, name, appliance_type })),
    });
  })
  .get('/switch/history', (c) => {
    const { output } = requireSwitch(c, c.req.query('switch_id'));
    // The application sends midnight in UTC, but means the user's local day.
    const day = new Date(Number(c.req.query('time')));
    if (isNaN(day.getTime())) refuse(400, 'time is needed');
    // Takes the date in UTC and builds local midnight from it. For 5 March 00:00 UTC in a zone at
    // UTC+5:30 this gives 5 March 00:00 local time, which is 4 March 18:30 UTC.
    const from = new Date(day.getUTCFullYear(), day.getUTCMonth(), day.getUTCDate()).getTime();
    return c.json(
      output.history.filter(({ timestamp }) => timestamp >= from && timestamp < from + DAY),
    );
  })
  .post('/new_energy_data', async (c) => {
    const points = new Map<number, number>();
    for (const { at, joules } of await findEnergy(c)) {
      // Adds up all devices, so `avg_energy` holds a sum: pieces of 100 and 50 joules at hour 14
      // give 150. Points come in the order in which they first appear, not sorted by time.
      points.set(at, (points.get(at) ?? 0) + joules);
    }
    return c.json([...points].map(([_id, avg_energy]) => ({ _id, avg_energy })));
  })
  .post('/devicewise_energy', async (c) => {
    // Months count from 0, so January is 0. The month is that of `timefrom`, even if the range
    // runs into the next one.
    const month = new Date(Number((await readBody(c)).timefrom)).getMonth();
    // A device without energy in the range gets no entry, not a zero.
    const byDevice = Object.groupBy(await findEnergy(c), ({ wd_id }) => wd_id);
    return c.json(
      Object.entries(byDevice).map(([wd_id, list = []]) => {
        const sum_energy = list.reduce((sum, { joules }) => sum + joules, 0);
        return { month, wd_id, sum_energy };
      }),
    );
  })
  .post('/new_power_data', async (c) => {
    const ids = (await readBody(c, 'device_id')).device_id.split(',');
    // `wd_id` repeats the id from the request. A device without a power state reports 0.
    return c.json(
      ids.map((id) => ({ wd_id: id, power: requireDevice(c, id).state.power?.power ?? 0 })),
    );
  })
  .get('/feature_support', (c) => {
    const { features } = requireDevice(c, c.req.query('userDevice'));
    const readIds = (c.req.query('ask') ?? '').split(',');
    const known = Object.entries(features).filter(([key]) => readIds.includes(key));
    // Reached also when `ask` is missing or names only unknown features; the response is still a
    // successful one.
    if (known.length === 0) return c.json({ message: 'This device has no additional features' });
    return c.json({ features: Object.fromEntries(known) });
  })
  // The application changes a feature with a GET request; the device confirms over the broker.
  .get('/toggle_feature', (c) => {
    const { platform } = c.var;
    const { feature = '', action = '', home_id, _id } = c.req.query();
    const device = requireDevice(c, _id);
    if (device.home !== home_id) refuse(400, 'A device of another home');
    // This feature has one name in changes and another in queries.
    const known = device.features[feature === 'dimmer_disable' ? 'use_dimmer_1' : feature];
    if (!known?.supported) refuse(404, 'The device does not have this feature');
    if (!platform.isConnected(device)) refuse(424, 'The device is not connected');
    // Features come in two kinds: those with `isEnabled` take the words enable and disable, the
    // others take a number, so an `action` of 75 stores the value 75.
    if ('isEnabled' in known.data) {
      if (action !== 'enable' && action !== 'disable') refuse(400, 'action is enable or disable');
      known.data.isEnabled = action === 'enable';
    } else {
      known.data.value = Number(action);
    }
    // The event follows the change, so whoever reacts to it finds the new value in the record.
    platform.reportEvent(device, 'CFG_RCVD');
    return c.json({ sent: true });
  });
