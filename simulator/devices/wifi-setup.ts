import type { PhoneRequestHandler } from '../phones.ts';
import type { World } from '../world.ts';
import { getMacAddress } from './settings.ts';
import { getDeviceType } from './device-types.ts';

/** The password as a broadcast carries it. */
export const encodeWifiPassword = (pass: string) =>
  [...Buffer.from(pass).toString('base64')].reverse().join('');

/** What devices find on the air. */
export const visibleNetworks = [
  { ssid: 'Next Door', rssi: -83 },
  { ssid: 'Lake House', rssi: -28 },
  { ssid: 'Corner Cafe', rssi: -94 },
  { ssid: 'Lake House Guest', rssi: -51 },
];

/** Whether somebody who was told this gets into the network. */
export const canJoinWifi = (
  { homes }: World,
  ssid: unknown,
  pass: unknown,
  encode = (text: string) => text,
) =>
  homes.some(({ wifi_details }) =>
    wifi_details.some((wifi) => wifi.ssid === ssid && encode(wifi.password) === pass),
  );

/** Without a home a device was just unpacked or reset, and listens for a network. */
const findNewDevices = (
  { devices }: World,
  isWanted: (type: ReturnType<typeof getDeviceType>) => boolean,
) => devices.filter(({ home, device_type }) => !home && isWanted(getDeviceType(device_type)));

/** The time that devices take to join a network. */
const joinWifiMs = 2000;
const neverResolves = new Promise<never>(() => undefined);

/** What happens around a phone that sets up new devices. */
export const setupHandlers: Record<string, PhoneRequestHandler> = {
  /** Devices that cannot get into the network are silent. */
  async 'smart-config'({ clock, world }, { ssid, password }) {
    await clock.wait(joinWifiMs);
    const joined = findNewDevices(world, (type) => type.base_device_type.smart_config_support > 0);
    return joined.length && canJoinWifi(world, ssid, password, encodeWifiPassword)
      ? joined.map(getMacAddress)
      : neverResolves;
  },
  'camera-code': (_platform, { ssid, pass }) => JSON.stringify({ s: ssid, p: pass, t: 'AY3fD9' }),
  /** Somebody holds the first new camera in front of the phone. */
  async 'paired-camera'({ clock, world }, { ssid, pass }) {
    await clock.wait(2 * joinWifiMs);
    const [camera] = findNewDevices(world, (type) => type.third_party_device_type === 2);
    if (!camera || !canJoinWifi(world, ssid, pass))
      throw new Error('No camera has joined the network');
    const { wd_id, device_type } = camera;
    const deviceName = getDeviceType(device_type).alias_name;
    return { mac: wd_id, deviceName, deviceId: `camera-${wd_id}` };
  },
};
