/*
 * Merges one report per table row into a fresh copy of the same known state and compares the whole
 * state afterwards, so a field that changes by accident fails too. A separate test covers a report
 * with an event, which comes back to the caller while the fields around it are treated
 * differently.
 */
import { DeviceData } from '../model/device-message';
import { mergeReport } from './device-report';

describe('mergeReport', () => {
  const before = {
    switch: { relays: [0, 0], dimmer: 40 },
    power: { power: 7 },
    other: { rssi: -60, fw: '1' },
  };
  // `change` names only the top-level fields that differ after the merge; `{}` means that the
  // report must leave the state as it was.
  const cases: [what: string, report: Record<string, unknown>, change: DeviceData][] = [
    ['a board replaces the board', { switch: { relays: [1] } }, { switch: { relays: [1] } }],
    ['bare relays leave only relays', { relays: [1, 0] }, { switch: { relays: [1, 0] } }],
    [
      'bare relays win over a board',
      { relays: [1], switch: { relays: [0] } },
      { switch: { relays: [1] } },
    ],
    ['no relays are no news', { relays: [] }, {}],
    ['a power of 0 counts', { power: 0 }, { power: 0 }],
    ['p wins over power', { p: 0, power: { power: 3 } }, { power: 0 }],
    [
      'readings, curtain and colour',
      { sns: { temp: [{ v: 21 }] }, curt: { pos: 0 }, color: { c: 'ff0000' } },
      { sns: { temp: [{ v: 21 }] }, curt: { pos: 0 }, color: { c: 'ff0000' } },
    ],
    ['other fields add up', { fw: '2', up: 1 }, { other: { rssi: -60, fw: '2', up: 1 } }],
    ['relays that are no list', { relays: 'on', switch: { relays: 1 } }, {}],
    ['relays of which one is unknown', { relays: [null, 1], switch: { relays: [{}, 1] } }, {}],
    ['dimmers that are no numbers', { switch: { relays: [1], dimmers: [null] } }, {}],
    ['an event without a name', { ev: { val: '1' } }, {}],
    ['readings that are no lists', { sns: { temp: 21 } }, {}],
    ['readings without records', { sns: { temp: [null] } }, {}],
  ];
  it.each(cases)('%s', (_what, report, change) => {
    // The merge writes into its argument, so a shared object would carry one row's changes into
    // the next.
    const data = structuredClone(before);
    expect(mergeReport(data, report)).toBeUndefined();
    // The spread is shallow: after `{ relays: [1] }` the known dimmer of 40 is expected to be
    // gone.
    expect(data).toEqual({ ...before, ...change });
  });

  it('returns an event and drops other fields beside it', () => {
    const data: DeviceData = {};
    const ev = { name: 'LOCK_OP', val: '1' };
    expect(mergeReport(data, { ev, relays: [1], rssi: -50 })).toBe(ev);
    expect(data).toEqual({ switch: { relays: [1] } });
  });
});
