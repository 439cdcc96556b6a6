import { DeviceType } from '../core/model/device-type';
import { toCatalogue, matchesSearch, findNextStep } from './device-types';

const type = (identifier: string, more: Partial<DeviceType> = {}): DeviceType => ({
  identifier,
  alias_name: identifier,
  ...more,
});
const wifi = { connectivity_type: 1 };
const gsm = { connectivity_type: 2 };

describe('toCatalogue', () => {
  it.each([
    ['hides a second Wi-Fi type', [wifi, wifi], [1]],
    ['hides a GSM type after a Wi-Fi type', [wifi, gsm], [1]],
    ['shows a Wi-Fi type after a GSM type', [gsm, wifi, wifi], [2, 1]],
  ])('%s', (_name, listed, shown) => {
    const types = toCatalogue(listed.map((more) => type('SW_1_REL', more)));
    expect(types.map(({ connectivity_type }) => connectivity_type)).toEqual(shown);
  });

  it('sorts types, unknown ones last, and removes the version from their names', () => {
    const listed = [
      type('NEW', { alias_name: 'v2 Board v10' }),
      type('WUBO_4_NODE', { alias_name: 'BoardV12' }),
      type('WUBO_QIR', { alias_name: 'Board v2 Plus' }),
    ];
    const names = toCatalogue(listed).map(({ alias_name }) => alias_name);
    expect(names).toEqual(['Board v2 Plus', 'Board', 'v2 Board ']);
  });

  it('lists the outputs that support dimming', () => {
    const switch_struct = ['toggle', 'regulator', 'toggle', 'regulator'];
    expect(toCatalogue([type('SW', { switch_struct })])[0]?.dimmers).toEqual([
      { index: 1, use_dimmer: true },
      { index: 3, use_dimmer: true },
    ]);
  });
});

it('searches names regardless of case and spaces', () => {
  expect(matchesSearch('Touch Panel 1', 'hPan EL')).toBe(true);
  expect(matchesSearch('Touch Panel 1', 'panels')).toBe(false);
});

describe('findNextStep', () => {
  const base_device_type = { smart_config_support: 1 };
  it.each<[string, DeviceType, ReturnType<typeof findNextStep>]>([
    ['a third-party gateway', type('SMART_GATEWAY', { third_party_device_type: 1 }), 'gateway'],
    ['a third-party lock', type('SMART_LOCK', { third_party_device_type: 1 }), 'lock'],
    ['our own lock', type('SMART_LOCK'), 'identify'],
    ['a third-party camera', type('SMART_CAM', { third_party_device_type: 2 }), 'pair'],
    [
      'a device that joins by broadcast',
      type('SW', { third_party_device_type: 0, base_device_type }),
      'reset',
    ],
    ['an unknown vendor', type('SW', { third_party_device_type: 9, base_device_type }), undefined],
  ])('%s', (_name, chosen, step) => expect(findNextStep(chosen, true)).toBe(step));

  it('identifies the device where the phone cannot broadcast', () =>
    expect(findNextStep(type('SW', { base_device_type }), false)).toBe('identify'));
});
