/*
 * Tests how a lock's log is turned into entries for display, and how the lock's state is derived
 * from it.
 */
import { parseLockLog, isLastLocked } from './lock-log';

// Type 2 and the null record are dropped for lack of a text. Numeric strings are converted, and
// unusable dates become null, which sorts last.
it('lists log records, newest first, without unknown types', () => {
  const logs = [
    { recordType: 26, operateDate: 1000 },
    { recordType: 2, operateDate: 5000 },
    { recordType: '28', operateDate: '3000' },
    { recordType: 1, operateDate: 'once' },
    { recordType: 3, operateDate: 1e30 },
    null,
  ];
  expect(parseLockLog(JSON.stringify(logs))).toEqual([
    { timeMs: 3000, text: 'LockLog.unlockedByGateway' },
    { timeMs: 1000, text: 'LockLog.locked' },
    { timeMs: null, text: 'LockLog.unlocked' },
    { timeMs: null, text: 'LockLog.unlockedByServer' },
  ]);
  expect(['no log', '{}'].map(parseLockLog)).toEqual(['ETTLO1035', 'ETTLO1033']);
});

it.each([
  [[26], true],
  [[15, 7, 28, 26], false],
  // An unknown record type.
  [[20, 26], undefined],
  [[15], undefined],
])('reads from record types %j, newest first, whether the lock is locked: %s', (types, locked) => {
  // Falling dates, 100, 99 and so on, mark the list as newest first.
  const logs = types.map((recordType, index) => ({ recordType, operateDate: 100 - index }));
  expect(isLastLocked(JSON.stringify(logs))).toBe(locked);
});

it.each([
  ['oldest first', [28, 1000], [26, 2000], true],
  ['in the same second', [28, 1000], [26, 1000], undefined],
  ['after its clock was set back', [26, 9000], [28, 2000], undefined],
])('reads the state of a lock that lists records %s', (_, before, last, locked) => {
  // The added first record gives the dates 1000, 1000, 2000 in the first case, which only rise. In
  // the last case, 1000, 9000, 2000 rise and fall, so no order can be derived.
  const logs = [[26, 1000], before, last].map(([recordType, operateDate]) => ({
    recordType,
    operateDate,
  }));
  expect(isLastLocked(JSON.stringify(logs))).toBe(locked);
});
