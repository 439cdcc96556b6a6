import type { PhoneRequestHandler } from '../phone.ts';
import type { World } from '../world.ts';
import { macOf } from './config.ts';
import { typeOf } from './types.ts';

/** The password as a broadcast carries it. */
export const onAir = (pass: string) => [...Buffer.from(pass).toString('base64')].reverse().join('');

/** What devices find on the air. */
export const networks = [
  { ssid: 'Next Door', rssi: -83 },
  { ssid: 'Lake House', rssi: -28 },
  { ssid: 'Corner Cafe', rssi: -94 },
  { ssid: 'Lake House Guest', rssi: -51 },
];

/** Whether somebody who was told this gets into the network. */
export const getsIntoWifi = (
  { homes }: World,
  ssid: unknown,
  pass: unknown,
  told = (text: string) => text,
) =>
  homes.some(({ wifi_details }) =>
    wifi_details.some((wifi) => wifi.ssid === ssid && told(wifi.password) === pass),
  );

/** Without a home a device was just unpacked or reset, and listens for a network. */
const waiting = ({ devices }: World, what: (type: ReturnType<typeof typeOf>) => boolean) =>
  devices.filter(({ home, device_type }) => !home && what(typeOf(device_type)));

/** The time that devices take to join a network. */
const joiningMs = 2000;
const never = new Promise<never>(() => undefined);

/** What happens around a phone that sets up new devices. */
export const setupAnswers: Record<string, PhoneRequestHandler> = {
  /** Devices that cannot get into the network are silent. */
  async 'smart-config'({ clock, world }, { ssid, password }) {
    await clock.wait(joiningMs);
    const joined = waiting(world, (type) => type.base_device_type.smart_config_support > 0);
    return joined.length && getsIntoWifi(world, ssid, password, onAir) ? joined.map(macOf) : never;
  },
  'camera-code': (_platform, { ssid, pass }) => JSON.stringify({ s: ssid, p: pass, t: 'AY3fD9' }),
  /** Somebody holds the first new camera in front of the phone. */
  async 'paired-camera'({ clock, world }, { ssid, pass }) {
    await clock.wait(2 * joiningMs);
    const [camera] = waiting(world, (type) => type.third_party_device_type === 2);
    if (!camera || !getsIntoWifi(world, ssid, pass))
      throw new Error('No camera has joined the network');
    const { wd_id, device_type } = camera;
    const deviceName = typeOf(device_type).alias_name;
    return { mac: wd_id, deviceName, deviceId: `camera-${wd_id}` };
  },
};
