/*
 * Checks how a lock's JSON log becomes a sorted list.
 */
import { operationsIn } from './lock-operations';

it('lists what a lock has noted, the newest first, without what has no name', () => {
  const logs = [
    { recordType: 26, operateDate: 1000 },
    { recordType: 2, operateDate: 5000 },
    { recordType: '28', operateDate: '3000' },
    null,
  ];
  // Record type 2 and null are dropped, and the text '3000' becomes a number.
  expect(operationsIn(JSON.stringify(logs))).toEqual([
    { at: 3000, text: 'Unlock Gateway' },
    { at: 1000, text: 'Lock Action' },
  ]);
  // Text that is not JSON and JSON that is not a list give different codes.
  expect(['no log', '{}'].map(operationsIn)).toEqual(['ETTLO1035', 'ETTLO1033']);
});
