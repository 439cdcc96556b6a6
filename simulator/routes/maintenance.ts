/*
 * Signed-in users read and change a device's settings, restart or reset it, install firmware and
 * query its health and sensor readings through these routes. Handlers first resolve the device
 * with requireDevice, which throws an error response unless it belongs to one of the caller's
 * homes. Commands then go through sendCommand, which throws if the device is offline or cannot do
 * it, so statements after that call run only on success. State lives in the shared world records,
 * which handlers change in place.
 */
import { Hono } from 'hono';
import { getSettings, applySettings, resetSettings } from '../devices/settings.ts';
import { changeNetwork } from '../devices/wifi-joining.ts';
import { getDeviceType } from '../devices/device-types.ts';
import { sensorSettings } from '../tables/support.ts';
import { readBody, sendCommand, requireDevice, requireRoom, refuse } from './request-helpers.ts';
import type { SignedInContext, SignedInEnv } from './request-helpers.ts';
import { serializeDevice } from './serialize.ts';

const DAY = 86_400_000;

const sendSettings = (c: SignedInContext) =>
  c.json({ device_config: getSettings(requireDevice(c, c.req.query('device_id'))) });

/** The sensors that can be plugged into a device, and the names of their settings. */
function sendSensorSettings(c: SignedInContext) {
  const { device_type } = requireDevice(c, c.req.query('device_id'));
  // A device that exists but takes no plug-in sensors also gets a 404, so that status alone does
  // not prove the id is unknown.
  if (getDeviceType(device_type).can_have_modular_sensors) return c.json(sensorSettings);
  return refuse(404, 'No sensors can be plugged into this device');
}
/**
 * Only the presence of a non-empty `q` matters here; its value is not read.
 */
const sendSettingKeys = (c: SignedInContext) =>
  c.req.query('q') ? sendSensorSettings(c) : sendSettings(c);

/** Devices' settings, firmware, health and sensor data. */
export const maintenanceRoutes = new Hono<SignedInEnv>()
  .get('/wubodevice/device_config', sendSettings)
  .get('/userdevices/current_device_config', sendSettings)
  .get('/userdevices/get_config_keys', sendSettingKeys)
  .get('/userdevices/get_config_keys_av', sendSettingKeys)
  .post('/deviceevents/config', async (c) => {
    const body = await readBody(c, 'device_id');
    const device = requireDevice(c, body.device_id);
    const answer = sendCommand(c, device, () => applySettings(device, body.config), 'CFG_RCVD');
    // Object() wraps a missing or null config, on which Object.hasOwn would otherwise throw. The
    // key's presence counts, not its value. The network changes only after sendCommand has checked
    // the connection and reported the event.
    if (Object.hasOwn(Object(body.config) as object, 'wifi')) changeNetwork(c.var.platform, device);
    return answer;
  })
  .post('/deviceevents/rpc', async (c) => {
    const { platform } = c.var;
    const { wd_id, action } = await readBody(c, 'wd_id', 'action');
    if (!['reset', 'mcurst', 'delDevice'].includes(action)) refuse(400, 'There is no such action');
    const device = requireDevice(c, wd_id);
    // The new start time is what /userdevices/devicehealth counts uptime from.
    const answer = sendCommand(c, device, () => (device.started = platform.clock.now()));
    // 'mcurst' stops at the restart, while the other two also reset settings and disconnect the
    // device. Disconnecting has to come after sendCommand, which refuses a device that is offline.
    if (action !== 'mcurst') {
      resetSettings(device, action === 'reset');
      platform.setConnected(device, false);
    }
    return answer;
  })
  .get('/deviceevents/is_online', (c) => {
    const { homes, world, platform } = c.var;
    const ownDevices = world.devices.filter(({ home }) => homes.some(({ _id }) => _id === home));
    return c.json(
      Object.fromEntries(ownDevices.map((device) => [device.wd_id, platform.isConnected(device)])),
    );
  })
  .post('/userdevices/devicepolicy', async (c) => {
    const device = requireDevice(c, (await readBody(c, 'wd_id')).wd_id);
    const { target } = device.firmware_update ?? refuse(409, 'There is no newer firmware');
    const answer = sendCommand(c, device, () => (device.version = target.version));
    // Removed only once the command has succeeded, so an offline device keeps its pending update.
    // A repeated request then gets the 409 above.
    delete device.firmware_update;
    return answer;
  })
  .post('/userdevices/devicehealth', async (c) => {
    const { started, rssi } = requireDevice(c, (await readBody(c, 'device_id')).device_id);
    // Only whole days count: 216,000,000 ms of uptime is 2.5 days and is reported as 2.
    const days = Math.floor((c.var.platform.clock.now() - started) / DAY);
    return c.json({ message: `uptime of the device is ${days} days`, signalStrength: rssi });
  })
  .get('/userdevices/get_curtains', (c) => {
    const { _id } = requireRoom(c, c.req.query('room'));
    const curtains = c.var.world.devices.filter(({ room, state }) => room === _id && state.curt);
    return c.json(curtains.map((device) => serializeDevice(c.var.platform, device, 'wubodevice')));
  })
  .get('/sensors/settings', sendSensorSettings)
  .post('/sensors/stats/day', async (c) => {
    const { year, month, date, wd_id, sensor, group_by } = await readBody(c, 'wd_id', 'sensor');
    // Months count from 0, so month 0 and date 5 mean 5 January, at midnight in the server's time
    // zone. The filter below cuts each reading to the same local midnight. A missing part gives
    // NaN, which equals nothing, so the result is empty.
    const day = new Date(Number(year), Number(month), Number(date)).getTime();
    const readings = requireDevice(c, wd_id).readings.filter(
      (one) => one.sensor === sensor && new Date(one.at).setHours(0, 0, 0, 0) === day,
    );
    if (group_by !== 'hour') {
      return c.json(readings.map(({ at, value }) => ({ timestamp: at, [sensor]: value })));
    }
    // Hours without readings get no group, so average never divides by zero. Readings of 20 and 23
    // within one hour give 21.5.
    const hours = Map.groupBy(readings, ({ at }) => new Date(at).getHours());
    const average = (list: typeof readings) =>
      list.reduce((sum, { value }) => sum + value, 0) / list.length;
    return c.json([...hours].map(([_id, list]) => ({ _id, val: average(list) })));
  })
  .get('/sensors/lastseen', (c) => {
    const { readings } = requireDevice(c, c.req.query('wd_id'));
    const last = (sensor = '') => readings.findLast((one) => one.sensor === sensor);
    // Without a matching reading both values are undefined, and JSON leaves them out of the
    // answer.
    const { at: lastSeen, value: lastSeenValue } = last(c.req.query('sensor')) ?? {};
    return c.json({ data: { lastSeen, lastSeenValue, batteryValue: last('bat')?.value } });
  });
