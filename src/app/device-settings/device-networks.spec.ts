import { DeviceConfig } from '../core/model/device-config';
import { parseDeviceNetworks } from './device-networks';

describe('networksOf', () => {
  const wifi = [{ ssid: 'A' }, { ssid: 'B' }];
  const cases: [told: DeviceConfig, current: string, canKeepSeveral: boolean, saved: string][] = [
    [{ maxNetworks: '3', ssid0: 'A', wifi, network: 'B' }, 'B', true, 'A, B*'],
    [{ maxNetworks: 1, ssid0: 'A', wifi, network: 'A' }, 'A', false, 'A*, B'],
    [{ maxNetworks: 3, wifi, network: '' }, '', false, 'A, B'],
    [{ wifi: { ssid: 'X' } }, 'X', false, 'X'],
    [{}, '', false, ''],
  ];
  it.each(cases)('reads %j', (told, current, canKeepSeveral, saved) => {
    const networks = parseDeviceNetworks(told);
    expect(networks).toMatchObject({ current, canKeepSeveral });
    const shown = networks.saved.map(({ ssid, current }) => ssid + (current ? '*' : ''));
    expect(shown.join(', ')).toBe(saved);
  });
});
