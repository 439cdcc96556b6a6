import { AcStep, Codeset } from '../model/infrared';
import { keysOf, KeyPress, toRemoteControl, createSignal } from './key-signal';

const target = { device: 'blaster', userdevice: 'record', ir_app: '7' };
const common = { _id: 'codeset_c', freq: 38, rpt_cnt: 1, protocol: 2, proto_name: 'NEC' };
const raw = { code: '9000,4500', first_seq_len: '34', sec_seq_len: '33' };
const warmer: AcStep = {
  func: 'TEMP UP',
  temp_set: '25',
  fan_set: 'FAN_HI',
  power_set: 'ON',
  swing_set: 'OFF',
  mode_set: 'COOL',
};

const byProtocol: Codeset = {
  ...common,
  type: 1,
  len: 32,
  wave_gap: 40,
  keys: [{ POWER: '0x10', MENU: '' }],
};
const byRawCode: Codeset = { ...common, type: 2, mask: '0xff', keys: [{ POWER: raw }] };
const acByLimits: Codeset = { ...common, type: 3, is_ac: true, keys: [] };
const acByStates: Codeset = {
  ...common,
  type: 2,
  is_ac: true,
  keys: [{ func: 'POWER ON' }, { func: 'POWER OFF', ...raw }],
};

const appliance = {
  _id: '7',
  name: 'Any',
  type: 'Any',
  remote_codeset: 'c',
  paired_ud: { _id: 'record', wd_id: 'blaster' },
};

describe('createSignal', () => {
  const sent = { ...raw, len: 67, freq: 38, rpt_cnt: 1 };
  const { protocol } = common;
  const code = { code: '0x10', len: 32, proto_name: 'NEC', wave_gap: 40, rpt_cnt: 1, freq: 38 };
  const ac = { ...target, is_ac: true, codeset: 'c' };
  const cases: [what: string, Codeset, press: KeyPress, viaCloud: unknown, viaLan: unknown][] = [
    [
      'a key with a code of a protocol',
      byProtocol,
      'POWER',
      { ...target, protocol, ...code },
      { ...target, protocol, ...code },
    ],
    [
      'a key with a raw code',
      byRawCode,
      'POWER',
      { ...target, mask: '0xff', ...sent },
      { ...target, mask: '0xff', ...sent },
    ],
    [
      'the power key of an air conditioner with limits',
      acByLimits,
      'POWER ON',
      { ...ac, func: 'POWER ON', type: 3 },
      { type: 3, protocol, p: 'ON' },
    ],
    [
      'a state of an air conditioner with limits',
      acByLimits,
      warmer,
      { ...ac, ...warmer, temp_set: 25, type: 3 },
      { type: 3, protocol, t: 25, f: 'FAN_HI', p: 'ON', m: 'COOL' },
    ],
    [
      'the power key of an air conditioner with a table',
      acByStates,
      'POWER OFF',
      { ...ac, func: 'POWER OFF', type: 2 },
      sent,
    ],
    [
      'a row of the table',
      acByStates,
      { ...warmer, ...raw },
      { ...ac, ...warmer, temp_set: 25, type: 2 },
      sent,
    ],
    ['a key without a code', byProtocol, 'MENU', undefined, undefined],
    ['a key that the remote lacks', byProtocol, 'MUTE', undefined, undefined],
  ];
  it.each(cases)('%s', (_what, codeset, press, viaCloud, viaLan) => {
    const remote = toRemoteControl(appliance, 'c', codeset)!;
    expect(createSignal(remote, press, 'cloud')).toEqual(viaCloud);
    expect(createSignal(remote, press, 'lan')).toEqual(viaLan);
  });
});

it('sends no appliance id while a codeset is being tried out', () => {
  const state = { ...warmer, temp_set: 25 };
  const blaster = { device: 'blaster', userdevice: 'record' };
  const signalFor = (codeset: Codeset, press: KeyPress) => {
    const remote = {
      ...toRemoteControl(appliance, 'c', codeset)!,
      ir_app: 'TEMP_IR_APP_NOT_ADDED_YET',
    };
    return createSignal(remote, press, 'cloud');
  };
  const code = { ...raw, len: 67, freq: 38, rpt_cnt: 1 };
  expect(signalFor(acByStates, { ...warmer, ...raw })).toEqual({
    ...blaster,
    ...code,
    ...state,
    type: 2,
  });
  const known = { type: 3, codeset: 'c', is_ac: true };
  expect(signalFor(acByLimits, warmer)).toEqual({ ...blaster, ...state, ...known });
});

it('finds the keys of a codeset with and without a list around them', () => {
  const keys = { POWER: '0x10' };
  const onTrial = { _id: 'c', keys } as unknown as Codeset;
  expect([{ _id: 'c', keys: [keys] }, onTrial, acByStates, null].map(keysOf)).toEqual([
    keys,
    keys,
    {},
    {},
  ]);
});
