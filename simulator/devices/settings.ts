import type { Device } from '../world.ts';
import { getFactoryState, getDeviceType } from './device-types.ts';

/** Sensors for the slots of a device, with their first reading. */
const pluggableSensors = [
  { type: 1, sensor: 'temphumid', reading: '25.0,50' },
  { type: 2, sensor: 'mot', reading: '0' },
  { type: 3, sensor: 'gas', reading: '120' },
];

/**
 * Applies settings received from the phone or the cloud; with a network the device closes its
 * access point.
 */
export function applySettings(device: Device, newSettings: unknown): boolean {
  if (typeof newSettings !== 'object' || newSettings === null) return false;
  const pairs = Array.isArray(newSettings)
    ? newSettings.map(({ name, value }: { name: string; value: unknown }) => [name, value] as const)
    : Object.entries(newSettings);
  const { wifi, ...settings } = Object.fromEntries(pairs) as Record<string, unknown>;
  // Either a list with passwords, or numbered names of the networks to keep.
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

/** Adds the sensors configured in the slots and removes all others. */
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

/** Forgets the networks, or all settings, and opens the access point. */
export function resetSettings(device: Device, isComplete: boolean) {
  const { wifi: _wifi, ...kept } = device.device_config;
  const { device_config = {}, features = {} } = getFactoryState(device.device_type);
  Object.assign(device, isComplete ? { device_config, features } : { device_config: kept });
  device.access_point = true;
}

/** A device's settings; sensor settings are also returned as `sns`. */
export function getSettings({ device_config, version }: Device) {
  const wifi = (device_config.wifi ?? []) as { ssid: string }[];
  const network = wifi[0]?.ssid ?? '';
  const own = { wifi, network, ssid0: network, maxNetworks: 3, version };
  return { ...device_config, ...own, sns: device_config };
}

export const getMacAddress = ({ wd_id }: Device) => wd_id.toUpperCase().match(/../g)?.join(':');

/** A device's answer to an info request over LAN. */
export const getDeviceStatus = (device: Device) => ({
  version: device.version,
  mac: getMacAddress(device),
  network: getSettings(device).network,
  deviceip: device.address,
  rssi: device.rssi,
  mqttStatus: device.broker,
});
