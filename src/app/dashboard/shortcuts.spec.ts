/*
 * Runs groupShortcuts once over a mix of complete, broken and unknown replies and compares the ids
 * left in each group.
 */
import { groupShortcuts, ShortcutReply } from './shortcuts';

describe('groupShortcuts', () => {
  it('keeps the order, and drops unknown types and shortcuts without a target', () => {
    const lamp = (_id: string) => ({ _id, type: 'switch', switch_appliance: { UDid: { _id } } });
    // Only the target decides: s2 goes because its appliance has no UDid, while r2 stays although
    // its paired_ud is null, as its appliance exists.
    const replies = [
      lamp('s1'),
      { _id: 's2', type: 'switch', switch_appliance: { _id: 'without a device' } },
      { _id: 's3', type: 'switch', switch_appliance: null },
      { _id: 'c1', type: 'scene', scene: null },
      { _id: 'c2', type: 'scene', scene: { _id: 'movie' } },
      { _id: 'r1', type: 'remote', ir: { ir_appliance: null } },
      { _id: 'r2', type: 'remote', ir: { ir_appliance: { _id: 'tv', paired_ud: null } } },
      { _id: 'x', type: 'routine' },
      lamp('s4'),
    ];
    const { scenes, switches, remotes } = groupShortcuts(replies as ShortcutReply[]);
    expect([scenes, switches, remotes].map((list) => list.map(({ _id }) => _id))).toEqual([
      ['c2'],
      ['s1', 's4'],
      ['r2'],
    ]);
  });
});
