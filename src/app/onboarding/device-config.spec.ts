/*
 * Checks the settings built for a device: first the exact JSON text, then the list of networks for
 * different saved networks and limits. The cases share one home, one device and the expected
 * encoded passwords.
 */
import { ChosenNetwork, createDeviceConfig, DeviceIdentity } from './device-config';

describe('createDeviceConfig', () => {
  const home = { homeId: 'h1', httpServer: 'http://devices', common: {} };
  const chosen = { name: 'My Home', password: 'abc' };
  const device = { device: 'SW_1', deviceId: 'd1' };
  /** Encoded passwords. */
  const abc = 'jJWY';
  // Expected for saved networks other than the chosen one, since their passwords are not known to
  // the app.
  const unknown = '==AbsVnb';

  it('has its fields in a fixed order, and only those that the version supports', () => {
    const common = { use_dimmer_1: 0 } as const;
    // The version may arrive as a number or as text, so one call uses 2 and the other '3'.
    const text = (cv: unknown) =>
      JSON.stringify(createDeviceConfig({ ...device, cv }, chosen, { ...home, common }));
    const wifi = `"use_dimmer_1":0,"wifi":[{"ssid":"My%20Home","pass":"${abc}"}]}`;
    // Compares text, because toEqual would ignore the order of the fields.
    expect(text(2)).toBe(
      `{"homeId":"h1","httpServer":"http://devices","configURL":"/deviceroutes/config",${wifi}`,
    );
    expect(text('3')).toBe(`{"homeId":"h1",${wifi}`);
  });

  const a = { ssid: 'A' };
  const b = { ssid: 'B b', current: true };
  // Each case lists its title, additions to the device, the chosen network and the expected list.
  // In the second, both networks stay despite the limit of 1, because nothing is added. In the
  // third, 'a' and 'A' are different names.
  const cases: [string, Partial<DeviceIdentity>, ChosenNetwork, object[]][] = [
    [
      'puts a new network before the saved ones, and drops those that do not fit',
      { wifi: [a, b], maxNetworks: '2' },
      chosen,
      [
        { ssid: 'My%20Home', pass: abc },
        { ssid: 'A', pass: unknown },
      ],
    ],
    [
      'leaves a saved network in its place and under its name',
      { wifi: [a, b], maxNetworks: 1 },
      { name: 'B b', password: 'abc' },
      [
        { ssid: 'A', pass: unknown },
        { ssid: 'B b', current: true, pass: abc },
      ],
    ],
    [
      'sends one network if the limit is unknown, and no password for an open one',
      { wifi: [a], maxNetworks: 0 },
      { name: 'a', password: '' },
      [{ ssid: 'a', pass: '' }],
    ],
  ];
  it.each(cases)('%s', (_, more, network, wifi) => {
    expect(createDeviceConfig({ ...device, ...more }, network, home).wifi).toEqual(wifi);
  });
});
