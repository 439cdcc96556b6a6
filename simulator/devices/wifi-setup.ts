import type { PhoneRequestHandler } from '../phones.ts';
import type { World } from '../world.ts';
import { getMacAddress } from './settings.ts';
import { getDeviceType } from './device-types.ts';

/** Encodes a Wi-Fi password for the set-up by broadcast. */
export const encodeWifiPassword = (pass: string) =>
  [...Buffer.from(pass).toString('base64')].reverse().join('');

/** The Wi-Fi networks that devices find. */
export const visibleNetworks = [
  { ssid: 'Next Door', rssi: -83 },
  { ssid: 'Lake House', rssi: -28 },
  { ssid: 'Corner Cafe', rssi: -94 },
  { ssid: 'Lake House Guest', rssi: -51 },
];

/** Whether a network's name and (encoded) password are right. */
export const canJoinWifi = (
  { homes }: World,
  ssid: unknown,
  pass: unknown,
  encode = (text: string) => text,
) =>
  homes.some(({ wifi_details }) =>
    wifi_details.some((wifi) => wifi.ssid === ssid && encode(wifi.password) === pass),
  );

/** New or reset devices of some type, which wait for a network. */
const findNewDevices = (
  { devices }: World,
  isWanted: (type: ReturnType<typeof getDeviceType>) => boolean,
) => devices.filter(({ home, device_type }) => !home && isWanted(getDeviceType(device_type)));

/** How long devices take to join a network. */
const joinWifiMs = 2000;
const neverResolves = new Promise<never>(() => undefined);

/** Handlers for the set-up of new devices by broadcast or camera code. */
export const setupHandlers: Record<string, PhoneRequestHandler> = {
  /** Never resolves if the devices cannot join the network. */
  async 'smart-config'({ clock, world }, { ssid, password }) {
    await clock.wait(joinWifiMs);
    const joined = findNewDevices(world, (type) => type.base_device_type.smart_config_support > 0);
    return joined.length && canJoinWifi(world, ssid, password, encodeWifiPassword)
      ? joined.map(getMacAddress)
      : neverResolves;
  },
  'camera-code': (_platform, { ssid, pass }) => JSON.stringify({ s: ssid, p: pass, t: 'AY3fD9' }),
  /** Simulates that a new camera reads the code on the phone. */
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
