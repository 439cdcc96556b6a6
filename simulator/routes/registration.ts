/*
 * These routes take a device from first lookup to membership of a home. /userdevices/exists
 * reports whether a device can be added, and /userdevices/new checks the proof in isConfirmed
 * before moving the device and filling in its record. The smart_config routes serve devices that
 * join over Wi-Fi: one encodes the password, one applies home and network settings to the devices
 * listed, and one makes a device confirm itself with the hash from createHash.
 */
import { Hono } from 'hono';
import { createSecretRequest } from '../devices/bluetooth.ts';
import { applySettings } from '../devices/settings.ts';
import { encodeWifiPassword } from '../devices/wifi-setup.ts';
import { getDeviceType } from '../devices/device-types.ts';
import { deriveSecret } from '../world.ts';
import type { Device } from '../world.ts';
import { readBody, requireDevice, requireHome, requireRoom, refuse } from './request-helpers.ts';
import type { Body, SignedInEnv } from './request-helpers.ts';
import { serializeDevice } from './serialize.ts';

/** The hash with which a device confirms its set-up by broadcast. */
const createHash = ({ wd_id }: Device) => deriveSecret('hash', wd_id).slice(0, 16);

/** Whether the request contains a secret that only someone with the device at hand can know. */
function isConfirmed({ device_type, cs, device_pin }: Device, body: Body) {
  const { auth_type, third_party_device_type } = getDeviceType(device_type);
  // Cameras are confirmed by their vendor.
  if (third_party_device_type === 2) return !!(body.meta ?? body.ty_dev_id);
  // Type 1 needs only the matching `cs`, type 2 only the matching PIN, and any other type needs
  // both. With type 2, for example, the first half is true at once and the PIN decides.
  return (auth_type === 2 || body.cs === cs) && (auth_type === 1 || body.device_pin === device_pin);
}

/** Adding devices to a home. */
export const registrationRoutes = new Hono<SignedInEnv>()
  .post('/userdevices/exists', async (c) => {
    const { device_id, device_pin, homeId } = await readBody(c, 'device_id', 'homeId');
    const home = requireHome(c, homeId);
    const device = c.var.world.devices.find(({ wd_id }) => wd_id === device_id);
    if (!device) return c.json({ status: 0, message: 'This device is not registered with us' });
    const device_Type = getDeviceType(device.device_type);
    const isHere = device.home === home._id;
    // The PIN is optional: leaving it out is not an error, but a differing one gives status 0
    // below, even if the device is already in this home. Otherwise 2 means in this home, 3 in
    // another home and 1 in none.
    const isWrong = device_pin && device_pin !== device.device_pin;
    return c.json({
      status: isWrong ? 0 : isHere ? 2 : device.home ? 3 : 1,
      ...(!!isWrong && { message: 'Wrong PIN' }),
      // A Bluetooth device tells its secret to a phone that sends this.
      ...(device_Type.connectivity_type === 4 && { encrypted: createSecretRequest(device) }),
      meta: { device_Type, ...(isHere && { userdevice: { device_name: device.device_name } }) },
    });
  })
  .post('/userdevices/new', async (c) => {
    const { platform, world } = c.var;
    const body = await readBody(c, 'device', 'home', 'name');
    const home = requireHome(c, body.home)._id;
    // A function rather than a value, because the device is looked up again after removeFromHome,
    // and the changes below must land on the record that is in the list then.
    const findNewDevice = () =>
      world.devices.find(({ wd_id }) => wd_id === body.device) ??
      refuse(404, 'There is no such device');
    const room = body.room ? requireRoom(c, body.room) : null;
    // This check and the confirmation come before the removal, so a refused request leaves the
    // device in its previous home.
    if (room && room.home !== home) refuse(400, 'A room of another home');
    if (!isConfirmed(findNewDevice(), body)) refuse(403, 'The device has not confirmed this');
    // The device leaves its previous home.
    if (findNewDevice().home) platform.removeFromHome(({ wd_id }) => wd_id === body.device);
    const device = findNewDevice();
    // The defaults apply only to fields that are undefined, so a device keeps its own `meta`
    // unless the request sends one.
    const { meta = device.meta, override_switch_struct = [] } = body as Partial<Device> & {
      override_switch_struct?: { index: number; type: string }[];
    };
    Object.assign(device, {
      home,
      room: room?._id ?? null,
      device_name: body.name,
      meta,
      registered: platform.clock.now(),
      access_point: false,
    });
    // Only outputs without a name get one, so an unnamed output with switch_no 2 becomes "Switch
    // 2" and existing names survive.
    for (const output of device.switch_appliances) output.name ||= `Switch ${output.switch_no}`;
    for (const { index, type } of override_switch_struct) {
      // `index` is the position in the array, not the switch_no. A position without an output is
      // skipped.
      const output = device.switch_appliances[index];
      if (output) output.switch_type = type;
    }
    platform.setConnected(device, getDeviceType(device.device_type).on_broker);
    return c.json(serializeDevice(platform, device, 'room,swappliance,wubodevice,deviceType'));
  })
  .post('/userdevices/updatecs', async (c) => {
    const { device_id, cs } = await readBody(c, 'device_id');
    const device = requireDevice(c, device_id);
    // This is the value that isConfirmed compares with the request's `cs`. If `cs` is not a
    // string, the stored one stays and the answer is the same.
    if (typeof cs === 'string') device.cs = cs;
    return c.json({ status: 1 });
  })
  .post('/userdevices/smart_config_pass', async (c) => {
    // The password of an open network is empty.
    const { pass } = await readBody(c);
    // Checked here instead of being named as a required field, because readBody refuses blank
    // strings.
    if (typeof pass !== 'string') refuse(400, 'pass is needed');
    return c.json({ epass: encodeWifiPassword(pass) });
  })
  // The phone has broadcast the Wi-Fi password; the body lists the devices that joined.
  .post('/userdevices/smart_config', async (c) => {
    const { device_ids, home_id } = await readBody(c, 'home_id');
    const { _id: homeId, wifi_details } = requireHome(c, home_id);
    if (!Array.isArray(device_ids)) refuse(400, 'device_ids are needed');
    // Brings the ids into the form of wd_id: 'A0:B1' becomes 'a0b1'.
    const deviceIds = device_ids.map((mac) => String(mac).replaceAll(':', '').toLowerCase());
    // Devices that already have a home and ids that match no device are dropped silently, so the
    // answer can be shorter than the list sent.
    const joined = c.var.world.devices.filter(
      (device) => deviceIds.includes(device.wd_id) && !device.home,
    );
    for (const device of joined) {
      applySettings(device, { homeId, wifi: wifi_details });
      device.access_point = false;
      c.var.platform.setConnected(device, true);
    }
    return c.json(
      joined.map((device) => ({
        device_id: device.wd_id,
        device_Type: getDeviceType(device.device_type),
        wubo_device_id: device.wd_id,
        hash: createHash(device),
        cs: '',
        configured: false,
      })),
    );
  })
  .post('/userdevices/smart_config/blink', async (c) => {
    const { platform } = c.var;
    const { device_id, action } = await readBody(c, 'device_id', 'action');
    const device = requireDevice(c, device_id);
    if (!platform.isConnected(device)) refuse(424, 'The device is not connected');
    // A device set to 'never' stays silent, yet the request still succeeds. One set to 'rightly'
    // reports the hash made the same way as in the smart_config answer, and any other value
    // reports one that does not match.
    if (action === 'hashcs' && device.confirms !== 'never') {
      const hash = device.confirms === 'rightly' ? createHash(device) : 'of-another-device';
      platform.reportEvent(device, 'SMC_S', hash, { cs: device.cs });
    }
    return c.json({ status: 1 });
  });
