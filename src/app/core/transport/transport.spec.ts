/*
 * Tabulates the transport for every combination of the three digits and checks the order in which
 * they are written.
 */
import { chooseTransport, reachabilityCode } from './transport';

describe('chooseTransport', () => {
  type Choice = ReturnType<typeof chooseTransport>;
  // The preference changes the result only for 111, where both transports reach the device.
  const cases: [code: string, usual: Choice, preferLan: Choice][] = [
    ['111', 'cloud', 'lan'],
    ['110', 'cloud', 'cloud'],
    ['101', 'lan', 'lan'],
    ['011', 'lan', 'lan'],
    ['001', 'lan', 'lan'],
    ['100', 'unreachable', 'unreachable'],
    ['010', 'unreachable', 'unreachable'],
    ['000', 'unreachable', 'unreachable'],
    ['-111', 'none', 'none'],
  ];
  it.each(cases)('for %s chooses %s, or %s when the LAN is preferred', (code, ...expected) => {
    expect([false, true].map((preferLan) => chooseTransport(code, preferLan))).toEqual(expected);
  });

  it('writes internet, broker and LAN in this order', () => {
    expect(reachabilityCode('online', true, false)).toBe('110');
    expect(reachabilityCode('offline', false, true)).toBe('001');
    // An untested internet gives four characters, which `chooseTransport` answers with "none"
    // whatever the other digits are.
    expect(reachabilityCode(null, true, true)).toBe('-111');
  });
});
