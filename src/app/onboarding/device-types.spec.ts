import { DeviceType } from '../core/model/device-type';
import { toCatalogue, matchesSearch, findNextStep } from './device-types';

const type = (identifier: string, more: Partial<DeviceType> = {}): DeviceType => ({
  identifier,
  alias_name: identifier,
  ...more,
});
const [wifi, gsm] = [{ connectivity_type: 1 }, { connectivity_type: 2 }];

describe('catalogueOf', () => {
  it.each([
    ['hides a second one on Wi-Fi', [wifi, wifi], [1]],
    ['hides the one with a SIM behind it', [wifi, gsm], [1]],
    ['shows the one on Wi-Fi behind it', [gsm, wifi, wifi], [2, 1]],
  ])('%s', (_name, listed, shown) => {
    const types = toCatalogue(listed.map((more) => type('SW_1_REL', more)));
    expect(types.map(({ connectivity_type }) => connectivity_type)).toEqual(shown);
  });

  it('puts types in order, the unknown ones last, without the version behind their names', () => {
    const listed = [
      type('NEW', { alias_name: 'v2 Board v10' }),
      type('WUBO_4_NODE', { alias_name: 'BoardV12' }),
      type('WUBO_QIR', { alias_name: 'Board v2 Plus' }),
    ];
    const names = toCatalogue(listed).map(({ alias_name }) => alias_name);
    expect(names).toEqual(['Board v2 Plus', 'Board', 'v2 Board ']);
  });

  it('knows which outputs can dim', () => {
    const switch_struct = ['toggle', 'regulator', 'toggle', 'regulator'];
    expect(toCatalogue([type('SW', { switch_struct })])[0]?.dimmers).toEqual([
      { index: 1, use_dimmer: true },
      { index: 3, use_dimmer: true },
    ]);
  });
});

it('finds names whatever their capitals and blanks', () => {
  expect(matchesSearch('Touch Panel 1', 'hPan EL')).toBe(true);
  expect(matchesSearch('Touch Panel 1', 'panels')).toBe(false);
});

describe('nextStepOf', () => {
  const base_device_type = { smart_config_support: 1 };
  it.each<[string, DeviceType, ReturnType<typeof findNextStep>]>([
    [
      'a gateway of the lock platform',
      type('SMART_GATEWAY', { third_party_device_type: 1 }),
      'gateway',
    ],
    ['a lock of the lock platform', type('SMART_LOCK', { third_party_device_type: 1 }), 'lock'],
    ['a lock of our own', type('SMART_LOCK'), 'identify'],
    ['a camera of the camera platform', type('SMART_CAM', { third_party_device_type: 2 }), 'pair'],
    [
      'what joins by broadcast',
      type('SW', { third_party_device_type: 0, base_device_type }),
      'reset',
    ],
    [
      'a platform of the future',
      type('SW', { third_party_device_type: 9, base_device_type }),
      undefined,
    ],
  ])('%s', (_name, chosen, step) => expect(findNextStep(chosen, true)).toBe(step));

  it('knows another way where the phone cannot broadcast', () =>
    expect(findNextStep(type('SW', { base_device_type }), false)).toBe('identify'));
});
