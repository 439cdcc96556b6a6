import { FoundNetwork, signalStrength } from '../ui/setup/network-list';

interface ScannedNetwork {
  ssid: string;
  rssi: number;
}

const isScannedNetwork = (network: unknown): network is ScannedNetwork => {
  const { ssid, rssi } = Object(network) as Partial<ScannedNetwork>;
  return typeof ssid === 'string' && !!ssid && typeof rssi === 'number';
};

/**
 * The networks that a device reports, strongest first, without duplicates and hidden ones.
 * Undefined if the reply has no list.
 */
export function parseScannedNetworks(reply: unknown): FoundNetwork[] | 'unreadable' | undefined {
  if (typeof reply !== 'object' || !reply) return 'unreadable';
  const { networks } = reply as { networks?: unknown };
  if (networks === undefined) return undefined;
  if (!Array.isArray(networks)) return 'unreadable';
  const scanned = networks.filter(isScannedNetwork).sort((one, other) => other.rssi - one.rssi);
  return scanned
    .filter(({ ssid }, index) => scanned.findIndex((other) => other.ssid === ssid) === index)
    .map(({ ssid, rssi }) => ({ ssid, strength: signalStrength(rssi) }));
}
