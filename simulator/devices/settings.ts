import type { Device } from '../world.ts';
import { getFactoryState, getDeviceType } from './device-types.ts';

/** What the sensors that can be plugged in feel, by the types that devices are told. */
const pluggableSensors = [
  { type: 1, sensor: 'temphumid', reading: '25.0,50' },
  { type: 2, sensor: 'mot', reading: '0' },
  { type: 3, sensor: 'gas', reading: '120' },
];

/** Gives a device settings, as the home network or the cloud send them; with a network it leaves its own access point. */
export function applySettings(device: Device, newSettings: unknown): boolean {
  if (typeof newSettings !== 'object' || newSettings === null) return false;
  const pairs = Array.isArray(newSettings)
    ? newSettings.map(({ name, value }: { name: string; value: unknown }) => [name, value] as const)
    : Object.entries(newSettings);
  const { wifi, ...settings } = Object.fromEntries(pairs) as Record<string, unknown>;
  // Networks come as a list, or as the numbered names of those that are to stay.
  const networks = Array.isArray(wifi)
    ? wifi.map(({ ssid }: { ssid: string }) => decodeURIComponent(ssid))
    : pairs.filter(([name]) => /^ssid\d+$/.test(name)).map(([, value]) => String(value));
  const otherSettings = Object.entries(settings).filter(([name]) => !/^(ssid|pass)\d+$/.test(name));
  Object.assign(device.device_config, Object.fromEntries(otherSettings));
  updatePluggedSensors(device);
  if (networks.length > 0) {
    device.device_config.wifi = networks.map((ssid) => ({ ssid }));
    device.access_point = false;
  }
  return true;
}

/** Lets a device that was told what sits in its slots feel that, and no longer what was taken out. */
function updatePluggedSensors({ device_type, device_config, state: { sns } }: Device) {
  if (!sns || !getDeviceType(device_type).can_have_modular_sensors) return;
  const slots = Object.keys(device_config).flatMap((key) => /^s(\d+)_on$/.exec(key)?.[1] ?? []);
  if (slots.length === 0) return;
  const types = slots
    .filter((slot) => Number(device_config[`s${slot}_on`]) === 1)
    .map((slot) => Number(device_config[`s${slot}_type`]));
  for (const { type, sensor, reading } of pluggableSensors) {
    if (types.includes(type)) sns[sensor] ??= [{ v: reading }];
    else delete sns[sensor];
  }
}

/** Forgets the networks, and with `all` every other setting too; then it waits on its own access point. */
export function resetSettings(device: Device, isComplete: boolean) {
  const { wifi: _wifi, ...kept } = device.device_config;
  const { device_config = {}, features = {} } = getFactoryState(device.device_type);
  Object.assign(device, isComplete ? { device_config, features } : { device_config: kept });
  device.access_point = true;
}

/** What a device says of its settings; those of its sensors are asked for under `sns`. */
export function getSettings({ device_config, version }: Device) {
  const wifi = (device_config.wifi ?? []) as { ssid: string }[];
  const network = wifi[0]?.ssid ?? '';
  const own = { wifi, network, ssid0: network, maxNetworks: 3, version };
  return { ...device_config, ...own, sns: device_config };
}

export const getMacAddress = ({ wd_id }: Device) => wd_id.toUpperCase().match(/../g)?.join(':');

/** What a device says of itself on the home network. */
export const getDeviceStatus = (device: Device) => ({
  version: device.version,
  mac: getMacAddress(device),
  network: getSettings(device).network,
  deviceip: device.address,
  rssi: device.rssi,
  mqttStatus: device.broker,
});
