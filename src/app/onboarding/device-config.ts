import { getConfigWiFiPass } from '../core/utils/ciphers';

/** A network as a device keeps it; what else the device says of it goes back to it unchanged. */
interface SavedNetwork {
  ssid: string;
  [more: string]: unknown;
}

const isSavedNetwork = (network: unknown): network is SavedNetwork =>
  typeof (Object(network) as Partial<SavedNetwork>).ssid === 'string';

/** What a device on its own access point says of itself. */
export interface DeviceIdentity {
  /** The code of its type. */
  device: string;
  deviceId: string;
  /** The version of the settings that it understands. */
  cv?: unknown;
  maxNetworks?: unknown;
  wifi?: unknown;
}

/** The network that a device is to join; an open one has an empty password. */
export interface ChosenNetwork {
  name: string;
  password: string;
}

/** Stands for the password of a network that only the device knows. */
const unknownPassword = 'null';

/** The settings that bring a device to its home, in the order in which devices read them. */
export function createDeviceConfig(
  { cv, ...device }: DeviceIdentity,
  chosen: ChosenNetwork,
  home: { homeId: string; httpServer: string; common: Record<string, 0 | 1> },
) {
  const { homeId, httpServer, common } = home;
  return {
    homeId,
    ...(String(cv) === '2' && { httpServer, configURL: '/deviceroutes/config' }),
    ...common,
    wifi: networksToSend(device, chosen),
  };
}

/** The chosen network beside those that the device holds, as many as it has room for. */
function networksToSend(
  { wifi, maxNetworks }: Pick<DeviceIdentity, 'wifi' | 'maxNetworks'>,
  { name, password }: ChosenNetwork,
) {
  const pass = getConfigWiFiPass(password);
  const saved = (Array.isArray(wifi) ? wifi.filter(isSavedNetwork) : []).map((network) => ({
    ...network,
    pass: network.ssid === name ? pass : getConfigWiFiPass(unknownPassword),
  }));
  if (saved.some(({ ssid }) => ssid === name)) return saved;
  // Only new names come percent-encoded to a device.
  return [{ ssid: encodeURIComponent(name), pass }, ...saved].slice(
    0,
    Math.max(1, Number(maxNetworks) || 1),
  );
}
