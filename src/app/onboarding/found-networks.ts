import { FoundNetwork, signalStrength } from '../ui/setup/network-list';

interface Heard {
  ssid: string;
  rssi: number;
}

const isHeard = (network: unknown): network is Heard => {
  const { ssid, rssi } = Object(network) as Partial<Heard>;
  return typeof ssid === 'string' && !!ssid && typeof rssi === 'number';
};

/**
 * The networks that a device says it hears, the strongest first. One that several stations send stands
 * there once, one without a name not at all. Nothing when the device says nothing about networks.
 */
export function foundNetworks(reply: unknown): FoundNetwork[] | 'unreadable' | undefined {
  if (typeof reply !== 'object' || !reply) return 'unreadable';
  const { networks } = reply as { networks?: unknown };
  if (networks === undefined) return undefined;
  if (!Array.isArray(networks)) return 'unreadable';
  const heard = networks.filter(isHeard).sort((one, other) => other.rssi - one.rssi);
  return heard
    .filter(({ ssid }, at) => heard.findIndex((other) => other.ssid === ssid) === at)
    .map(({ ssid, rssi }) => ({ ssid, strength: signalStrength(rssi) }));
}
