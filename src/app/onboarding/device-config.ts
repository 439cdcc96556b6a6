import { getConfigWiFiPass } from '../core/utils/ciphers';

/** A network saved on a device. Other fields are sent back unchanged. */
interface SavedNetwork {
  ssid: string;
  [more: string]: unknown;
}

const isSavedNetwork = (network: unknown): network is SavedNetwork =>
  typeof (Object(network) as Partial<SavedNetwork>).ssid === 'string';

/** What a device reports about itself on its access point. */
export interface DeviceIdentity {
  /** Identifier of its type. */
  device: string;
  deviceId: string;
  /** Version of the settings that it supports. */
  cv?: unknown;
  maxNetworks?: unknown;
  wifi?: unknown;
}

/** The network that a device is to join. Open networks have an empty password. */
export interface ChosenNetwork {
  name: string;
  password: string;
}

/** Stands for a password that only the device knows. */
const unknownPassword = 'null';

/** The settings that connect a device to its home. Devices depend on the order of the fields. */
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

/** The chosen network and the saved ones, as many as the device can store. */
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
  // Devices expect percent-encoding for new names only.
  return [{ ssid: encodeURIComponent(name), pass }, ...saved].slice(
    0,
    Math.max(1, Number(maxNetworks) || 1),
  );
}
