import { ChosenNetwork, createDeviceConfig, DeviceIdentity } from './device-config';

describe('deviceConfig', () => {
  const home = { homeId: 'h1', httpServer: 'http://devices', common: {} };
  const chosen = { name: 'My Home', password: 'abc' };
  const device = { device: 'SW_1', deviceId: 'd1' };
  const [abc, unknown] = ['jJWY', '==AbsVnb'];

  it('is read by the device in a fixed order, and knows only what its version understands', () => {
    const common = { use_dimmer_1: 0 } as const;
    const text = (cv: unknown) =>
      JSON.stringify(createDeviceConfig({ ...device, cv }, chosen, { ...home, common }));
    const wifi = `"use_dimmer_1":0,"wifi":[{"ssid":"My%20Home","pass":"${abc}"}]}`;
    expect(text(2)).toBe(
      `{"homeId":"h1","httpServer":"http://devices","configURL":"/deviceroutes/config",${wifi}`,
    );
    expect(text('3')).toBe(`{"homeId":"h1",${wifi}`);
  });

  const [a, b] = [{ ssid: 'A' }, { ssid: 'B b', current: true }];
  const cases: [string, Partial<DeviceIdentity>, ChosenNetwork, object[]][] = [
    [
      'puts a new network before those that the device holds, and drops what has no room',
      { wifi: [a, b], maxNetworks: '2' },
      chosen,
      [
        { ssid: 'My%20Home', pass: abc },
        { ssid: 'A', pass: unknown },
      ],
    ],
    [
      'leaves a known network in its place and as the device named it',
      { wifi: [a, b], maxNetworks: 1 },
      { name: 'B b', password: 'abc' },
      [
        { ssid: 'A', pass: unknown },
        { ssid: 'B b', current: true, pass: abc },
      ],
    ],
    [
      'has room for one network when the device does not say, and none of the password of an open one',
      { wifi: [a], maxNetworks: 0 },
      { name: 'a', password: '' },
      [{ ssid: 'a', pass: '' }],
    ],
  ];
  it.each(cases)('%s', (_, more, network, wifi) => {
    expect(createDeviceConfig({ ...device, ...more }, network, home).wifi).toEqual(wifi);
  });
});
