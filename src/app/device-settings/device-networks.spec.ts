import { DeviceConfig } from '../core/model/device-config';
import { parseDeviceNetworks } from './device-networks';

describe('parseDeviceNetworks', () => {
  const wifi = [{ ssid: 'A' }, { ssid: 'B' }];
  const cases: [config: DeviceConfig, current: string, canKeepSeveral: boolean, saved: string][] = [
    [{ maxNetworks: '3', ssid0: 'A', wifi, network: 'B' }, 'B', true, 'A, B*'],
    [{ maxNetworks: 1, ssid0: 'A', wifi, network: 'A' }, 'A', false, 'A*, B'],
    [{ maxNetworks: 3, wifi, network: '' }, '', false, 'A, B'],
    [{ wifi: { ssid: 'X' } }, 'X', false, 'X'],
    [{}, '', false, ''],
    [{ wifi: [{ ssid: {} as string }, { ssid: 'B' }] }, '', false, 'B'],
    [{ wifi: { ssid: {} as string } }, '', false, ''],
  ];
  it.each(cases)('parses %j', (config, current, canKeepSeveral, saved) => {
    const networks = parseDeviceNetworks(config);
    expect(networks).toMatchObject({ current, canKeepSeveral });
    const savedText = networks.saved.map(({ ssid, current }) => ssid + (current ? '*' : ''));
    expect(savedText.join(', ')).toBe(saved);
  });
});
