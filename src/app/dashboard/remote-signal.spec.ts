/*
 * Runs each codeset of the table through cloudSignal() and homeSignal() and compares both results.
 * Ordinary remotes give the same signal on both roads; the two kinds of air conditioner differ.
 */
import { Codeset } from '../core/model/infrared';
import { cloudSignal, homeSignal } from './remote-signal';

const target = { device: 'blaster', userdevice: 'record', ir_app: 'tv' };
/**
 * The expected signals carry the id '7' that is passed as an argument, not this _id.
 */
const common = { _id: 'codeset_7', freq: 38, rpt_cnt: 1, protocol: 2, proto_name: 'NEC' };
const raw = { code: '9000,4500', first_seq_len: '34', sec_seq_len: '33' };

const byProtocol: Codeset = {
  ...common,
  type: 1,
  len: 32,
  wave_gap: 40,
  keys: [{ POWER: '0x10' }],
};
const byRawCode: Codeset = { ...common, type: 2, mask: 'ff', keys: [{ POWER: raw }] };
/**
 * Needs no key rows, because for type 3 both functions build the signal from the key's name.
 */
const acByLimits: Codeset = { ...common, type: 3, is_ac: true, keys: [] };
/**
 * The first row has no property 'POWER OFF', so homeSignal() has to find the second row by its
 * func.
 */
const acByStates: Codeset = {
  ...common,
  type: 2,
  is_ac: true,
  keys: [{ func: 'POWER ON' }, { func: 'POWER OFF', ...raw }],
};

describe('the signal of a key', () => {
  // The length is the sum of both sequence lengths, converted from text: 34 + 33 = 67.
  const sent = { ...raw, len: 67, freq: 38, rpt_cnt: 1 };
  const protocol = { protocol: 2, proto_name: 'NEC' };
  const code = { ...protocol, code: '0x10', len: 32, wave_gap: 40, rpt_cnt: 1, freq: 38 };
  const ac = { is_ac: true, codeset: '7' };
  const cases: [what: string, Codeset, key: string, cloud: unknown, home: unknown][] = [
    ['a protocol', byProtocol, 'POWER', { ...target, ...code }, { ...target, ...code }],
    [
      'a raw code',
      byRawCode,
      'POWER',
      { ...target, mask: 'ff', ...sent },
      { ...target, mask: 'ff', ...sent },
    ],
    [
      'an air conditioner known by its limits',
      acByLimits,
      'POWER ON',
      { ...target, ...ac, func: 'POWER ON', type: 3 },
      { is_ac: true, ...protocol, p: 'ON', func: 'POWER ON', type: 3 },
    ],
    [
      'an air conditioner known by its states',
      acByStates,
      'POWER OFF',
      { ...target, ...ac, func: 'POWER OFF', type: 2 },
      sent,
    ],
    ['a key that the remote lacks', byProtocol, 'MUTE', undefined, undefined],
  ];
  it.each(cases)('for %s', (_what, codeset, key, cloud, home) => {
    expect(cloudSignal(target, '7', codeset, key)).toEqual(cloud);
    expect(homeSignal(target, '7', codeset, key)).toEqual(home);
  });
});
