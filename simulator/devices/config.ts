import type { Device } from '../world.ts';

/** Gives a device settings, as the home network or the cloud send them; with a network it leaves its own access point. */
export function configure(device: Device, sent: unknown): boolean {
  if (typeof sent !== 'object' || sent === null) return false;
  const pairs = Array.isArray(sent)
    ? sent.map(({ name, value }: { name: string; value: unknown }) => [name, value] as const)
    : Object.entries(sent);
  const { wifi, ...settings } = Object.fromEntries(pairs) as Record<string, unknown>;
  // Networks come as a list, or as the numbered names of those that are to stay.
  const networks = Array.isArray(wifi)
    ? wifi.map(({ ssid }: { ssid: string }) => decodeURIComponent(ssid))
    : pairs.filter(([name]) => /^ssid\d+$/.test(name)).map(([, value]) => String(value));
  const others = Object.entries(settings).filter(([name]) => !/^(ssid|pass)\d+$/.test(name));
  Object.assign(device.device_config, Object.fromEntries(others));
  if (networks.length > 0) {
    device.device_config.wifi = networks.map((ssid) => ({ ssid }));
    device.access_point = false;
  }
  return true;
}

/** What a device says of its settings; those of its sensors are asked for under `sns`. */
export function configOf({ device_config, version }: Device) {
  const wifi = (device_config.wifi ?? []) as { ssid: string }[];
  const network = wifi[0]?.ssid ?? '';
  const own = { wifi, network, ssid0: network, maxNetworks: 3, version };
  return { ...device_config, ...own, sns: device_config };
}

export const macOf = ({ wd_id }: Device) => wd_id.toUpperCase().match(/../g)?.join(':');

/** What a device says of itself on the home network. */
export const infoOf = (device: Device) => ({
  version: device.version,
  mac: macOf(device),
  network: configOf(device).network,
  deviceip: device.address,
  rssi: device.rssi,
  mqttStatus: device.broker,
});
