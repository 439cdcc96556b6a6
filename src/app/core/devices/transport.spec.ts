/*
 * Checks both steps of the road choice: packing three reachability facts into a code, and picking
 * a road from it.
 */
import { reachabilityCode, Transport, chooseTransport } from './transport';

describe('roadOf', () => {
  // The preference matters only for 111. With 110 the home network is closed, so both settings
  // give the cloud; -111 has four characters and fails the three-digit pattern.
  const cases: [code: string, usual: Transport, preferLocal: Transport][] = [
    ['111', 'cloud', 'local'],
    ['110', 'cloud', 'cloud'],
    ['101', 'local', 'local'],
    ['011', 'local', 'local'],
    ['001', 'local', 'local'],
    ['100', 'unreachable', 'unreachable'],
    ['010', 'unreachable', 'unreachable'],
    ['000', 'unreachable', 'unreachable'],
    ['-111', 'none', 'none'],
  ];
  it.each(cases)(
    'sends %s by %s, or by %s when the home network is preferred',
    (code, ...roads) => {
      expect([false, true].map((preferLocal) => chooseTransport(code, preferLocal))).toEqual(roads);
    },
  );

  it('writes internet, broker and home network in this order', () => {
    expect(reachabilityCode('online', true, false)).toBe('110');
    expect(reachabilityCode('offline', false, true)).toBe('001');
    expect(reachabilityCode(null, true, true)).toBe('-111');
  });
});
