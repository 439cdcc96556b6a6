import { GatewayNetwork } from '../../platform/lock-vendor-sdk/lock-vendor-sdk';
import { FoundNetwork, signalStrength } from '../../ui/setup/network-list';

const normalize = (network: GatewayNetwork) =>
  'SSID' in network ? { ssid: network.SSID, rssi: network.RSSI } : network;

/**
 * Adds the networks that a gateway reports to the known ones, without duplicates and hidden ones.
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
