import { GatewayNetwork } from '../../platform/lock-vendor-sdk/lock-vendor-sdk';
import { FoundNetwork, signalStrength } from '../../ui/setup/network-list';

const normalize = (network: GatewayNetwork) =>
  'SSID' in network ? { ssid: network.SSID, rssi: network.RSSI } : network;

/**
 * The networks that are known, followed by those that a gateway hears beside them. It tells of the same
 * one again and again; one without a name cannot be chosen.
 */
export function mergeGatewayNetworks(
  known: readonly FoundNetwork[],
  scanned: readonly GatewayNetwork[],
): FoundNetwork[] {
  const networks = new Map(known.map((network) => [network.ssid, network]));
  for (const { ssid, rssi } of scanned.map(normalize))
    if (ssid && !networks.has(ssid))
      networks.set(ssid, { ssid, strength: signalStrength(Number(rssi)) });
  return [...networks.values()];
}
