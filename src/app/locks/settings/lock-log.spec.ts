import { parseLockLog, isLastLocked } from './lock-log';

it('lists what a lock has noted, the newest first, without what has no name', () => {
  const logs = [
    { recordType: 26, operateDate: 1000 },
    { recordType: 2, operateDate: 5000 },
    { recordType: '28', operateDate: '3000' },
    { recordType: 1, operateDate: 'once' },
    { recordType: 3, operateDate: 1e30 },
    null,
  ];
  expect(parseLockLog(JSON.stringify(logs))).toEqual([
    { at: 3000, text: 'LockLog.unlockedByGateway' },
    { at: 1000, text: 'LockLog.locked' },
    { at: null, text: 'LockLog.unlocked' },
    { at: null, text: 'LockLog.unlockedByServer' },
  ]);
  expect(['no log', '{}'].map(parseLockLog)).toEqual(['ETTLO1035', 'ETTLO1033']);
});

it.each([
  [[26], true],
  [[15, 7, 28, 26], false],
  // Nobody here knows what the lock means by it.
  [[20, 26], undefined],
  [[15], undefined],
])('reads in %j, the newest first, whether the lock is locked: %s', (kinds, locked) => {
  const logs = kinds.map((recordType, at) => ({ recordType, operateDate: 100 - at }));
  expect(isLastLocked(JSON.stringify(logs))).toBe(locked);
});
