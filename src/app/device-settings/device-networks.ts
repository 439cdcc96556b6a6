import { filterWithId } from '../core/utils/record-ids';
import { DeviceConfig } from '../core/model/device-config';

export interface SavedNetwork {
  ssid: string;
  current: boolean;
}

/** Reads from a device's configuration which networks it has saved and which one it uses. */
export function parseDeviceNetworks({ maxNetworks, ssid0, wifi, network }: DeviceConfig) {
  const max_networks = parseInt(String(maxNetworks), 10) || 0;
  const networks = filterWithId([wifi ?? []].flat(), 'ssid').filter(
    ({ ssid }) => typeof ssid === 'string',
  );
  const single = Array.isArray(wifi) ? undefined : networks[0]?.ssid;
  return {
    current: network || single || '',
    max_networks,
    canKeepSeveral: max_networks > 1 && !!ssid0,
    saved: networks.map(({ ssid }): SavedNetwork => ({ ssid, current: ssid === network })),
  };
}
