/*
 * Feeds the result of a scan with lower-case keys into a merge with upper-case ones, so both forms
 * and the known list are covered.
 */
import { mergeGatewayNetworks } from './merge-gateway-networks';

it('lists each network once, in the order of the reports of any phone', () => {
  const first = mergeGatewayNetworks(
    [],
    [
      { ssid: 'Next Door', rssi: -83 },
      { ssid: '', rssi: -20 },
      { ssid: 'Lake House', rssi: '-28' },
    ],
  );
  // Lake House keeps its first entry although this scan reports it again with -91.
  const all = mergeGatewayNetworks(first, [
    { SSID: 'Lake House', RSSI: -91 },
    { SSID: 'Cafe', RSSI: -95 },
  ]);
  expect(all).toEqual([
    { ssid: 'Next Door', strength: 'weak' },
    { ssid: 'Lake House', strength: '' },
    { ssid: 'Cafe', strength: 'none' },
  ]);
});
